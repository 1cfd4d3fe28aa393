import type { Page } from '@/core/router'
import { deleteAccount } from './accountDeletion'
import { showAccountDeletionFinalConfirm, showAccountDeletionNotice, showDeletionProgress } from './deletionDialogs'

/** For the button "注销账号". A second tap does nothing while the user is being asked. */
export const runAccountDeletionFlow = (page: Pick<Page, 'alive'>): Promise<void> =>
  deleteAccount(page, {
    showNotice: showAccountDeletionNotice,
    askForWord: showAccountDeletionFinalConfirm,
    showProgress: showDeletionProgress,
  })
