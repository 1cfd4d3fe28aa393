import { hasHost } from '@/platform/host'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './AppLockCards.module.css'
import { describeLock } from './records'

interface NoticeProps {
  icon: IconName
  kind: 'locked' | 'unlocked'
  title: string
  line: string
}

const AppLockNotice = ({ icon, kind, title, line }: NoticeProps) => (
  <div className={styles.card} data-kind={kind}>
    <span className={styles.badge}>
      <Icon name={icon} size={20} />
    </span>
    <span className={styles.words}>
      <strong>{title}</strong>
      <span className={styles.line}>{line}</span>
    </span>
  </div>
)

/** Shown in browsers, which can't lock other apps. */
export const ONLY_ON_PHONES = '应用锁在手机上的澜汀 App 里才有用'

interface AppLockedCardProps {
  appName: string
  /** the agent that can unlock the app, or "ta" */
  partnerName: string
}

/** Replaces the bubble of a message that locks an app. */
export const AppLockedCard = ({ appName, partnerName }: AppLockedCardProps) =>
  hasHost() ? (
    <AppLockNotice icon="lock" kind="locked" title={describeLock(appName)} line={`想用的话，去求 ${partnerName}`} />
  ) : (
    <AppLockNotice icon="lock_open" kind="locked" title={describeLock(appName)} line={ONLY_ON_PHONES} />
  )

/** Replaces the bubble of a message that unlocks an app. */
export const AppUnlockedCard = ({ appName }: Pick<AppLockedCardProps, 'appName'>) => (
  <AppLockNotice icon="lock_open" kind="unlocked" title={`「${appName}」放你进去了`} line="这个锁已经解开了" />
)
