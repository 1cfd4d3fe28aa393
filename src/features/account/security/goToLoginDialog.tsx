import { router } from '@/core/router'
import { session } from '@/core/session'
import { PrimaryButton } from '@/ui/buttons'
import { AppDialog, showAppDialog } from '@/ui/sheets'

interface GoToLoginTexts {
  title: string
  message: string
  /** The stored session is of no more use. */
  dropTokens?: boolean
}

/**
 * Tells that all went well, and leads to the sign-in page. That already lies below the dialog: the change has ended the
 * session, and the next request that is refused would lead there and take a dialog over another page along.
 */
export async function showGoToLoginDialog({ title, message, dropTokens = true }: GoToLoginTexts): Promise<void> {
  if (dropTokens) await session.clearSession()
  router.go('/loginPage')
  await showAppDialog(
    ({ close }) => (
      <AppDialog
        title={title}
        message={message}
        testId="go-to-login"
        actions={<PrimaryButton label="去登录" height={44} onTap={close} />}
      />
    ),
    { dismissible: false },
  )
}
