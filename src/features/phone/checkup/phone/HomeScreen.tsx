/*
 * Lists the apps of an unlocked phone under the minutes that remain. Open and locked apps share
 * one list, but their taps go to different callbacks: onOpen gets the item, and onLocked gets the
 * app together with its refusal. Nothing is fetched or decided here, because the catalog and the
 * callbacks come from PhoneFace.
 */
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { useLongPress } from '@/ui/useLongPress'
import type { CheckupItem } from '../records'
import { useTimeLeft } from '../useTimeLeft'
import { CheckupAppIcon } from './CheckupAppIcon'
import styles from './HomeScreen.module.css'
import type { PhoneFaceProps } from './PhoneFace'

type HomeScreenProps = Pick<PhoneFaceProps, 'catalog' | 'busyType' | 'onOpen' | 'onRecheck' | 'onLocked'>

/** The apps that the user can check, with their prices, and those that the agent has locked. */
export function HomeScreen({ catalog, busyType, onOpen, onRecheck, onLocked }: HomeScreenProps) {
  // Locked apps are keyed by key and title together, so two with the same key but different titles
  // stay apart.
  const { items, lockedApps, unlock } = catalog
  // Rounded up, so 61 seconds show as 2 minutes and the last second still shows as 1. The label
  // turns to locked only when no time is left.
  const minutes = useTimeLeft(unlock.openUntil, (seconds) => Math.ceil(seconds / 60))
  return (
    <div className={styles.home}>
      <p className={styles.left}>
        <Icon name="timer" size={12} />
        {minutes > 0 ? `还能看 ${minutes} 分钟` : '已锁定'}
      </p>
      <ul className={styles.apps}>
        {items.map((item) => (
          <li key={item.type}>
            <AppTile item={item} isBusy={busyType === item.type} onOpen={onOpen} onRecheck={onRecheck} />
          </li>
        ))}
        {lockedApps.map((app) => (
          <li key={`${app.key} ${app.title}`}>
            <button type="button" className={styles.app} data-locked onClick={() => onLocked(app)}>
              <span className={styles.icon}>
                <CheckupAppIcon name={app.key} isLocked />
              </span>
              <span className={styles.name}>{app.title}</span>
            </button>
          </li>
        ))}
      </ul>
      <i className={styles.bar} />
    </div>
  )
}

interface AppTileProps extends Pick<HomeScreenProps, 'onOpen' | 'onRecheck'> {
  item: CheckupItem
  /**
   * Only marks the tile. A busy or pending tile still calls onOpen when tapped, so the caller has
   * to deal with that.
   */
  isBusy: boolean
}

function AppTile({ item, isBusy, onOpen, onRecheck }: AppTileProps) {
  // A running task wins over a finished report: an app that is checked again shows the hourglass,
  // not the check mark, although latestReportId is set. A price of 0 isn't shown.
  const { title, icon, requiredEnergy, isPending, latestReportId } = item
  // The hook has to run on every render, so the condition is applied where its result is spread:
  // without an earlier report there is nothing to recheck.
  const press = useLongPress(() => onRecheck(item))
  return (
    <button
      type="button"
      className={styles.app}
      aria-busy={isBusy}
      data-testid={`app-${item.type}`}
      onClick={() => onOpen(item)}
      {...(latestReportId && press)}
    >
      <span className={styles.icon}>
        <CheckupAppIcon name={icon} isLocked={false} />
        {isBusy && (
          <span className={styles.veil}>
            <Spinner size={18} color="currentColor" />
          </span>
        )}
        {isPending ? (
          <span className={styles.badge} data-pending>
            <Icon name="hourglass_top" label="生成中" />
          </span>
        ) : (
          latestReportId && (
            <span className={styles.badge}>
              <Icon name="check" label="查过了" />
            </span>
          )
        )}
      </span>
      <span className={styles.name}>{title}</span>
      {requiredEnergy > 0 && <span className={styles.price}>{requiredEnergy} 能量</span>}
    </button>
  )
}
