/*
 * Shows the account menu, whose rows open a page, check for a new version or start a longer flow.
 * Signing out and deleting the account outlast the tap, so both work with the page: the sign-out
 * looks at whether it is still alive, and the deletion flow receives it.
 */
import { router, usePage } from '@/core/router'
import { session } from '@/core/session'
import { checkVersionByHand } from '@/features/appUpdate'
import { haptic } from '@/platform/phone'
import { FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormBody, FormPage } from '@/ui/form/FormPage'
import { askInDialog } from '@/ui/sheets'
import { runAccountDeletionFlow } from '.'

/** Leads to the account's pages until the settings have a page of their own. */
export default function AccountList() {
  const page = usePage()
  async function confirmSignOut() {
    const isSure = await askInDialog({
      icon: 'logout',
      title: '退出登录',
      message: '确定要退出当前账号吗？\n退出后需要重新登录。',
      actions: [
        { label: '取消', value: false, quiet: true },
        { label: '退出', value: true },
      ],
    })
    // Goes on only after a truthy answer; the cancel button gives false.
    if (!isSure) return
    await session.signOut()
    // Signing out takes time, and the page may be gone by then. Without this check a late answer
    // would pull the user away from wherever they are now.
    if (page.alive) router.go('/loginPage')
  }
  const checkVersion = () => {
    haptic('medium')
    void checkVersionByHand()
  }
  return (
    <FormPage title="设置">
      <FormBody>
        <FormSecondaryButton label="修改密码" icon="lock" onTap={() => void router.push('/changePassword')} />
        <FormSecondaryButton label="手机号" icon="phone_iphone" onTap={() => void router.push('/changePhone')} />
        <FormSecondaryButton label="拉黑列表" icon="block" onTap={() => void router.push('/blockedUsers')} />
        <FormSecondaryButton label="检查更新" icon="system_update" onTap={checkVersion} />
        <FormSecondaryButton label="退出登录" icon="logout" onTap={() => void confirmSignOut()} />
        <FormSecondaryButton label="注销账号" icon="person_remove" onTap={() => void runAccountDeletionFlow(page)} />
      </FormBody>
    </FormPage>
  )
}
