import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { showSnack } from './show'

/**
 * Tells the user what went wrong, with the service's message or else the given text. Does nothing when a dialog already
 * says it, such as the one for binding a phone number. `show` is for another kind of message, such as `showToast`.
 */
export function tellFailure(error: unknown, fallback: string, show: (text: string) => void = showSnack): void {
  if (!isFailureTold(error)) show(apiErrorTextOr(error, fallback))
}
