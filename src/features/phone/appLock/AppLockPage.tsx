import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { LoadingView } from '@/ui/states'
import styles from './AppLockPage.module.css'
import { type AppLockState, createAppLock } from './appLock'

const LockedApps = ({ locks }: Pick<AppLockState, 'locks'>) => (
  <section className={styles.card}>
    <h2 className={styles.heading}>ta 锁着的</h2>
    {locks.length === 0 && <p className={styles.note}>还没有被锁的应用</p>}
    <ul>
      {locks.map(({ packageName, appName, agentName }) => (
        <li key={packageName} className={styles.lock}>
          <Icon name="lock" size={18} color="var(--rose)" />
          <span className={styles.words}>
            <strong>{appName}</strong>
            <span className={styles.note}>{agentName} 锁的</span>
          </span>
        </li>
      ))}
    </ul>
  </section>
)

export default function AppLockPage() {
  const lock = usePageHolder(createAppLock)
  const state = useHolder(lock.state)
  return (
    <PageFrame title="应用锁" onRefresh={state && lock.reload}>
      {state ? (
        <div className={styles.list}>
          <section className={styles.card}>
            <span className={styles.emblem}>
              <Icon name="phonelink_lock" size={26} />
            </span>
            <h2 className={styles.title}>让 ta 管着你一点</h2>
            <p className={styles.note}>
              开启之后，ta 可以在聊天里锁掉你手机上的某个应用——比如你说好要复习却一直在刷手机。想用回来，就得去哄 ta。
            </p>
          </section>
          <LockedApps locks={state.locks} />
        </div>
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}
