import type { AccountCandidate, PendingAccountChoice } from '@/core/accounts'
import { lazyScreen, router } from '@/core/router'
import type { AccountPickerResult } from './picker'

const AccountPickerPage = lazyScreen(() => import('./AccountPickerPage'))

/**
 * Lets the user choose one of the accounts of a phone number. `onSelect` finishes the sign-in or the reset for it; the
 * picker stays open while that fails. Nothing is answered when the user leaves without a choice.
 */
export function openAccountPicker<T>(
  choice: PendingAccountChoice,
  onSelect: (account: AccountCandidate) => Promise<T>,
): Promise<AccountPickerResult<T> | undefined> {
  return router.pushPage<AccountPickerResult<T>>(<AccountPickerPage choice={choice} onSelect={onSelect} />, {
    fullScreen: true,
  })
}
