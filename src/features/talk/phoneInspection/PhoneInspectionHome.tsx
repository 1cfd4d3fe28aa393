import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { formatClockTime } from '@/ui/text/times'
import { PhoneAppIcon } from './PhoneAppIcon'
import styles from './PhoneInspectionHome.module.css'
import { APP_NAMES, countIn, PHONE_APPS, type PhoneInspectionApp } from './phoneApps'
import type { PhoneSnapshot } from './phoneSnapshot'

interface PhoneInspectionHomeProps {
  snapshot: PhoneSnapshot
  /** Why no newer snapshot could be loaded. */
  failure: string | undefined
  onRetry: () => void
  onOpen: (app: PhoneInspectionApp) => void
}

/** The home screen of the agent's phone. */
export function PhoneInspectionHome({ snapshot, failure, onRetry, onOpen }: PhoneInspectionHomeProps) {
  return (
    <div className={styles.home} data-testid="inspected-phone">
      <time className={styles.clock}>{formatClockTime(new Date())}</time>
      <p className={styles.owner}>{snapshot.agentName}</p>
      <section className={styles.lock}>
        <Icon name="lock" size={16} />
        <p>{snapshot.lockScreenMessage}</p>
        <b>{snapshot.mood}</b>
      </section>
      {failure && (
        <p className={styles.failure} role="alert">
          {failure}
          <TextButton label="重新加载" color="#ffb4ae" onTap={onRetry} />
        </p>
      )}
      <nav className={styles.apps} aria-label="应用">
        {APP_NAMES.map((app) => {
          const count = countIn(snapshot, app)
          return (
            <button key={app} type="button" className={styles.tile} onClick={() => onOpen(app)}>
              <span className={styles.icon}>
                <PhoneAppIcon app={app} size={58} />
                {count > 0 && <span className={styles.count}>{count}</span>}
              </span>
              {PHONE_APPS[app].label}
            </button>
          )
        })}
      </nav>
    </div>
  )
}
