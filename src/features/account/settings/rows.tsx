/*
 * Rows of the settings page, each joining a state holder to a row component. The holders carry the
 * rules for loading, saving and undoing, and the rows turn their state into text, spinners and tap
 * handlers. The phone row differs: it reads a status shared across the app and opens another page
 * for the change, then fetches the status again.
 */
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { router, usePage, usePageHolder } from '@/core/router'
import { fetchPhoneBindingStatusOnce, openBindPhonePage } from '@/shared/phoneBinding'
import { LAUNCH_ANIMATION, PERSONAL_RECOMMENDATIONS } from '@/shared/switches'
import { showToast } from '@/ui/feedback'
import { Spinner } from '@/ui/Spinner'
import { AccountRow, AccountRowTag, AccountSwitchRow } from './AccountRows'
import { createNotificationSetting } from './notificationSetting'
import { isRestricted } from './restriction'
import { createRankVisibility, createStoredSwitch } from './switches'

export function NotificationRow() {
  const setting = usePageHolder((page) => createNotificationSetting(page))
  const { permission, busy } = useHolder(setting.state)
  // "denied" and "blocked" both read as "未开启"; the difference matters only in `change`, which can
  // still ask in the first case.
  const status = permission === undefined ? '检测中' : permission === 'granted' ? '已开启' : '未开启'
  return (
    <AccountRow
      icon="notifications_active"
      color="#ffb86b"
      title="消息通知"
      subtitle="管理系统通知权限"
      busy={busy}
      end={<AccountRowTag text={status} />}
      onTap={() => void setting.change()}
    />
  )
}

export function LaunchAnimationRow() {
  // The value comes from the device's store, so until it is loaded the row gets no toggle handler.
  const setting = usePageHolder(() => createStoredSwitch(LAUNCH_ANIMATION))
  const { value, loaded } = useHolder(setting.state)
  return (
    <AccountSwitchRow
      icon="animation"
      color="#8ab8ff"
      title="启动动画"
      subtitle="每次打开应用时播放"
      value={value}
      onToggle={loaded ? () => void setting.toggle() : undefined}
    />
  )
}

export function RankVisibilityRow() {
  // The holder needs the page itself, to know whether the user is still there when an answer
  // arrives.
  const setting = usePageHolder(createRankVisibility)
  const { value, loaded, saving, failed } = useHolder(setting.state)
  const look = { icon: 'leaderboard', color: 'var(--gold)', title: '公开活跃榜排名' } as const
  // the current state is unknown, so a switch would be wrong in any position
  if (failed) return <AccountRow {...look} subtitle="设置加载失败，轻触重试" onTap={() => void setting.toggle()} />
  // The handler stays set while the spinner shows, because `toggle` itself ignores taps during
  // loading and saving.
  return (
    <AccountSwitchRow
      {...look}
      subtitle={value ? '其他用户可以在智能体活跃榜看到你' : '你的排名会从所有智能体活跃榜隐藏'}
      value={value}
      end={saving || !loaded ? <Spinner size={20} /> : undefined}
      onToggle={() => void setting.toggle()}
    />
  )
}

const tellMoved = (isOn: boolean) => showToast(`${isOn ? '已开启' : '已关闭'}个性化推荐，下拉刷新广场生效`)

export function RecommendationRow() {
  // `tellMoved` runs after the new value was written, so the toast doesn't appear if the write
  // fails.
  const setting = usePageHolder(() => createStoredSwitch(PERSONAL_RECOMMENDATIONS, tellMoved))
  const { value, loaded } = useHolder(setting.state)
  return (
    <AccountSwitchRow
      icon="auto_awesome"
      color="#d99aff"
      title="个性化推荐"
      subtitle={value ? '根据你的浏览和对话推荐智能体' : '已关闭，推荐不再参考你的个人行为'}
      value={value}
      testId="settings-personalized-recommendation"
      onToggle={loaded ? () => void setting.toggle() : undefined}
    />
  )
}

export function PhoneBindingRow() {
  const page = usePage()
  // Starts the fetch when the row's holder is created; the row reads the outcome from
  // `phoneBindingStatus`, not from this call.
  usePageHolder(() => fetchPhoneBindingStatusOnce())
  const status = useHolder(phoneBindingStatus)
  const look = { icon: 'phone_iphone', color: 'var(--mint)', testId: 'settings-phone-binding' } as const

  async function open() {
    // An unknown status takes the same way as a bound number, matching the title "换绑手机号" that is
    // shown for it.
    if (status && !status.bound) {
      if (!(await openBindPhonePage())) return
    } else await router.push('/changePhone')
    // The user may have left while the other page was open, and then the row needs no new status.
    if (page.alive) await fetchPhoneBindingStatusOnce()
  }
  if (!status)
    return <AccountRow {...look} title="换绑手机号" subtitle="验证身份后换成新号码" onTap={() => void open()} />
  if (status.bound)
    return (
      <AccountRow
        {...look}
        title="手机号"
        subtitle={status.phone ? `已绑定 ${status.phone}` : '已绑定'}
        end={<AccountRowTag text="换绑" />}
        onTap={() => void open()}
      />
    )
  return (
    <AccountRow
      {...look}
      title="绑定手机号"
      subtitle={isRestricted(status) ? '绑定后才能聊天、发帖和评论' : '绑定后可以用手机号登录、找回密码'}
      end={<AccountRowTag text="未绑定" warning />}
      onTap={() => void open()}
    />
  )
}
