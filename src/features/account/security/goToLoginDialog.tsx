import { type Page, router } from '@/core/router'
import { session } from '@/core/session'
import { PrimaryButton } from '@/ui/buttons'
import { AppDialog, showAppDialog } from '@/ui/sheets'

interface GoToLoginTexts {
  title: string
  message: string
  /** The stored session is of no more use. */
  dropTokens?: boolean
}

/** Tells that all went well and leads to the sign-in page. */
export async function showGoToLoginDialog(page: Pick<Page, 'alive'>, texts: GoToLoginTexts): Promise<void> {
  const { title, message, dropTokens = true } = texts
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
  // Where a refused request has led to the sign-in page meanwhile, the dialog and its page are gone, and so is the session.
  if (!page.alive) return
  if (dropTokens) await session.clearSession()
  if (page.alive) router.go('/loginPage')
}
