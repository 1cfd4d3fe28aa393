/*
 * Lets the user allow agents to lock apps, lists what is locked and offers to lift a lock by
 * force. createAppLock holds the state and carries out the changes; it gets the confirming dialog
 * and the way to the setup page from here, and its functions go to the switch and the cards. The
 * main card depends on two questions in this order: is there a host, and does the phone's status
 * suffice.
 */
import { useHolder } from '@/core/holders'
import { lazyScreen, router, usePageHolder } from '@/core/router'
import { hasHost } from '@/platform/host'
import { type AppLockEntry, isAppLockReady, ONLY_ON_PHONES } from '@/shared/appLock'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { Switch } from '@/ui/form/Switch'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { confirmInDialog } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import styles from './AppLockPage.module.css'
import { type AppLockState, createAppLock } from './appLock'
import { AppLockIntro, AppLockNote } from './pieces'

/**
 * Created once for the module, so each opening of the setup uses the same component.
 */
const AppLockSetupPage = lazyScreen(() => import('./AppLockSetupPage'))

/**
 * Returns what pushPage gives, so the caller can learn how the setup ended: that page closes with
 * true once app lock can work.
 */
const openSetup = () => router.pushPage(<AppLockSetupPage />, { look: 'phone', fullScreen: true })

/**
 * Goes to createAppLock instead of being called by the button, which only hands its lock to
 * forceUnlock. The message names both the app and the agent, as the list may hold locks of several
 * agents.
 */
const confirmUnlock = ({ appName, agentName }: AppLockEntry) =>
  confirmInDialog({
    title: '强制解除',
    message: `「${appName}」是 ${agentName} 锁的。\n\n你可以直接解开，但正常的玩法是去聊天里跟 ta 说。`,
    no: '算了',
    yes: '直接解开',
    destructive: true,
  })

/**
 * The switch is asked before the list: while it is off the text says that nothing can be locked,
 * even if `locks` has entries. Switched on with two locks, it gives the count 2.
 */
const describeLocks = ({ status, locks }: AppLockState) => {
  if (!status.enabled) return '关着，ta 锁不了任何东西'
  return locks.length > 0 ? `ta 锁着 ${locks.length} 个` : 'ta 现在还没锁任何应用'
}

interface PermissionCardProps {
  title: string
  text: string
  /**
   * Without it no button is drawn and `onTap` goes unused, as on the card for browsers, where
   * there is nothing to set up.
   */
  button?: string
  onTap?: () => void
}

const PermissionCard = ({ title, text, button, onTap }: PermissionCardProps) => (
  <section className={styles.card}>
    <h2 className={styles.heading}>
      <Icon name="error_outline" size={19} color="#e08a1e" />
      {title}
    </h2>
    <p className={styles.text}>{text}</p>
    {button && <PrimaryButton label={button} height={44} glow={false} onTap={onTap} />}
  </section>
)

interface LockedAppsProps extends Pick<AppLockState, 'locks'> {
  onUnlock: (lock: AppLockEntry) => void
}

/**
 * Drawn whatever the switch and the permissions say, so that existing locks can still be lifted
 * then. Rows are keyed by package name because two apps can have the same display name.
 */
const LockedApps = ({ locks, onUnlock }: LockedAppsProps) => (
  <section className={styles.card}>
    <h2 className={styles.heading}>ta 锁着的</h2>
    <p className={styles.text}>
      {locks.length > 0 ? '正常的解法是去聊天里哄 ta。下面这个是应急用的。' : '还没有被锁的应用'}
    </p>
    {locks.length > 0 && (
      <ul>
        {locks.map((lock) => (
          <li key={lock.packageName} className={styles.lock}>
            <span className={styles.emblem}>
              <Icon name="lock" size={18} />
            </span>
            <span className={styles.words}>
              <strong>{lock.appName}</strong>
              <span className={styles.text}>{lock.agentName} 锁的</span>
            </span>
            <TextButton label="强制解除" color="var(--text-secondary)" onTap={() => onUnlock(lock)} />
          </li>
        ))}
      </ul>
    )}
  </section>
)

export default function AppLockPage() {
  const lock = usePageHolder((page) => createAppLock(page, { confirmUnlock, openSetup }))
  const state = useHolder(lock.state)
  // False until the state has come. Being ready doesn't imply the accessibility service: a ready
  // phone without it gets a further card that leads to the same setup.
  const isReady = state !== undefined && isAppLockReady(state.status)
  // Before the first state there is only a loading view, and the frame gets no refresh function.
  return (
    <PageFrame title="应用锁" onRefresh={state && lock.reload}>
      {state ? (
        <div className={styles.list}>
          <AppLockIntro title="让 ta 管着你一点">
            开启之后，ta 可以在聊天里锁掉你手机上的某个应用——比如你说好要复习却一直在刷手机。想用回来，就得去哄 ta。
          </AppLockIntro>
          {!hasHost() ? (
            <PermissionCard title={ONLY_ON_PHONES} text="浏览器管不了手机上的其他应用，所以这里什么都锁不了。" />
          ) : isReady ? (
            <label htmlFor="app-lock-switch" className={`${styles.card} ${styles.switch}`}>
              <span className={styles.words}>
                <strong>允许 ta 锁应用</strong>
                <span className={styles.text}>{describeLocks(state)}</span>
              </span>
              <Switch id="app-lock-switch" value={state.status.enabled} onChange={lock.setEnabled} />
            </label>
          ) : (
            <PermissionCard
              title="还差两个系统权限"
              text="这两个权限只能在系统设置里手动开，App 弹不出来。点下面按钮，一步一步跟着走就行。"
              button="去设置"
              onTap={lock.openSetup}
            />
          )}
          {isReady && !state.status.accessibility && (
            <PermissionCard
              title="现在有些应用锁不住"
              text={
                '当前用的是「使用情况访问」来判断你打开了哪个应用，但它在部分手机上对某些应用拿不到状态（实测抖音就拦不住）。\n\n' +
                '开启无障碍服务后就准确了。它只读应用名称，读不到你在任何应用里的内容或输入。'
              }
              button="去开启"
              onTap={lock.openSetup}
            />
          )}
          <LockedApps locks={state.locks} onUnlock={lock.forceUnlock} />
          <AppLockNote>
            这是个给自己加一道坎的玩法，不是强制管控。你真想绕过去随时可以——上面能强制解除，把澜汀从后台划掉也行。它挡住的是"手一滑又点开了"的那一下。
            {'\n\n'}系统应用（桌面、设置、电话）永远锁不了。
          </AppLockNote>
        </div>
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}
