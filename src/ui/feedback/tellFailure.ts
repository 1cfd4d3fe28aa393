import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { showSnack } from './show'

/**
 * Says what went wrong, in the service's words or else in the given ones. Silent when a dialog of the app says it
 * already, such as the one that asks for a phone number. `show` is for a place of its own, such as `showToast`.
 */
export function tellFailure(error: unknown, fallback: string, show: (text: string) => void = showSnack): void {
  if (!isFailureTold(error)) show(apiErrorTextOr(error, fallback))
}
