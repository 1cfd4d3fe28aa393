import { clearMediaCaches } from '@/core/media/cachedMediaFile'
import { type AppLocation, type Page, router, usePage } from '@/core/router'
import { session } from '@/core/session'
import { runAccountDeletionFlow } from '@/features/account/security'
import { checkVersionByHand } from '@/features/start/appUpdate'
import { haptic } from '@/platform/phone'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast } from '@/ui/feedback'
import { PageRoom } from '@/ui/PageFrame'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { AccountActionButton, AccountRow, AccountRowGroup } from './AccountRows'
import { askToConfirm, showAboutSheet } from './dialogs'
import { PhoneBindBanner } from './PhoneBindBanner'
import { LaunchAnimationRow, NotificationRow, PhoneBindingRow, RankVisibilityRow, RecommendationRow } from './rows'
import styles from './SettingsPage.module.css'

const LILAC = 'var(--accent-light)'
const ORANGE = '#ff9f6b'

async function signOut(page: Page) {
  haptic('medium')
  const isSure = await askToConfirm({
    icon: 'logout',
    color: LILAC,
    title: '退出登录',
    message: '确定要退出当前账号吗？\n退出后需要重新登录。',
    confirmLabel: '退出',
  })
  if (!isSure) return
  await unsavedTexts.clear()
  await session.signOut()
  if (page.alive) router.go('/loginPage')
}

async function clearCache(page: Page) {
  haptic('medium')
  const isSure = await askToConfirm({
    icon: 'cleaning_services',
    color: ORANGE,
    title: '清除缓存',
    message: '将清除已缓存的网络图片，\n不会删除登录状态、草稿或聊天数据。',
    confirmLabel: '清除',
  })
  if (!isSure) return
  const isCleared = await clearMediaCaches().then(
    () => true,
    () => false,
  )
  if (isCleared) haptic('heavy')
  if (page.alive) showToast(isCleared ? '图片缓存已清除' : '缓存清理失败，请稍后重试')
}

const open = (location: AppLocation) => () => void router.push(location)

export default function SettingsPage() {
  const page = usePage()
  return (
    <PageRoom>
      <header className={styles.bar}>
        <RoundBackButton onTap={() => void router.back()} />
        <h1>设置</h1>
      </header>
      <ScrollArea className={styles.list}>
        <PhoneBindBanner />
        <AccountRowGroup title="账号与安全">
          <AccountRow
            icon="person"
            color="#8ab8ff"
            title="个人信息"
            subtitle="头像、昵称与个人资料"
            onTap={open('/editUser')}
          />
          <AccountRow icon="lock" color={LILAC} title="修改密码" onTap={open('/changePassword')} />
          <PhoneBindingRow />
          <AccountRow
            icon="contact_phone_outlined"
            color="var(--rose)"
            title="紧急联系人"
            subtitle="需要帮助时，提醒你联系信任的人"
            onTap={open('/setting/emergencyContact')}
          />
        </AccountRowGroup>
        <AccountRowGroup title="隐私">
          <AccountRow
            icon="block"
            color="#ff8fa3"
            title="拉黑列表"
            subtitle="查看并管理已拉黑的用户"
            onTap={open('/blockedUsers')}
          />
          <AccountRow
            icon="download"
            color="#7cc7e8"
            title="聊天记录导出"
            subtitle="已下架或删除的智能体的聊天记录"
            testId="settings-chat-export"
            onTap={open('/chatExport')}
          />
          <RankVisibilityRow />
          <RecommendationRow />
        </AccountRowGroup>
        <AccountRowGroup title="通用">
          <NotificationRow />
          <LaunchAnimationRow />
          <AccountRow
            icon="cleaning_services"
            color={ORANGE}
            title="清除缓存"
            subtitle="清理已缓存的网络图片"
            onTap={() => void clearCache(page)}
          />
        </AccountRowGroup>
        <AccountRowGroup title="关于">
          <AccountRow icon="menu_book" color="#8ab8ff" title="用户协议" onTap={open('/userAgreement')} />
          <AccountRow icon="shield_outlined" color="var(--mint)" title="隐私政策" onTap={open('/privacyPolicy')} />
          <AccountRow icon="badge" color={LILAC} title="个人信息收集清单" onTap={open('/legal/personalInfoList')} />
          <AccountRow
            icon="share"
            color="var(--gold)"
            title="第三方信息共享清单"
            onTap={open('/legal/thirdPartyList')}
          />
          <AccountRow icon="key" color={ORANGE} title="应用权限说明" onTap={open('/legal/appPermissions')} />
          <AccountRow
            icon="policy"
            color="var(--mint)"
            title="算法与模型公示"
            subtitle="所用的生成式 AI 服务与备案信息"
            onTap={open('/setting/modelDisclosure')}
          />
          <AccountRow
            icon="headset_mic"
            color="#ff8fa3"
            title="联系我们"
            subtitle="投诉、反馈与个人信息权利请求"
            onTap={open('/contactUs')}
          />
          <AccountRow
            icon="system_update"
            color="#7cc7e8"
            title="检查更新"
            subtitle="获取最新版本与更新说明"
            testId="settings-check-update"
            onTap={() => void checkVersionByHand()}
          />
          <AccountRow icon="info_outlined" color={LILAC} title="关于澜汀" onTap={() => void showAboutSheet()} />
        </AccountRowGroup>
        <div className={styles.leave}>
          <AccountActionButton label="退出登录" icon="logout" color={LILAC} onTap={() => void signOut(page)} />
          <AccountActionButton
            label="注销账号"
            icon="person_remove"
            color="#ff7a8a"
            onTap={() => void runAccountDeletionFlow(page)}
          />
        </div>
      </ScrollArea>
    </PageRoom>
  )
}
