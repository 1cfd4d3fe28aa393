import type { Page } from '@/core/router'
import { deleteAccount } from './accountDeletion'
import { showAccountDeletionFinalConfirm, showAccountDeletionNotice, showDeletionProgress } from './deletionDialogs'

/** Behind the button "注销账号". Two taps open it once; the user stays signed in unless everything was confirmed. */
export const runAccountDeletionFlow = (page: Pick<Page, 'alive'>): Promise<void> =>
  deleteAccount(page, {
    showNotice: showAccountDeletionNotice,
    askForWord: showAccountDeletionFinalConfirm,
    showProgress: showDeletionProgress,
  })
