import type { AccountCandidate, PendingAccountChoice } from '@/core/accounts'
import { lazyScreen, router } from '@/core/router'
import type { AccountPickerResult } from './picker'

const AccountPickerPage = lazyScreen(() => import('./AccountPickerPage'))

/**
 * Lets the user choose one of the accounts of a phone number. `onSelect` signs in or resets the password, and the page
 * stays open as long as it fails. Returns undefined if the user leaves without a choice.
 */
export function openAccountPicker<T>(
  choice: PendingAccountChoice,
  onSelect: (account: AccountCandidate) => Promise<T>,
): Promise<AccountPickerResult<T> | undefined> {
  return router.pushPage<AccountPickerResult<T>>(<AccountPickerPage choice={choice} onSelect={onSelect} />, {
    fullScreen: true,
  })
}
