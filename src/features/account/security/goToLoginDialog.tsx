import { router } from '@/core/router'
import { session } from '@/core/session'
import { PrimaryButton } from '@/ui/buttons'
import { AppDialog, showAppDialog } from '@/ui/sheets'

interface GoToLoginTexts {
  title: string
  message: string
  /** Deletes the stored session, which is no longer valid. */
  dropTokens?: boolean
}

/**
 * Says that the change has worked, and leads to the sign-in page. That page is opened first: the change has ended the
 * session, so the next refused request would open it and close a dialog on another page.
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
