import { Icon } from '@/ui/Icon'
import { twoDigits } from '../clocks/dates'
import { PhoneAnalogClock } from '../clocks/PhoneAnalogClock'
import { PhoneCalendarTile } from '../clocks/PhoneCalendarTile'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import { desktopApps, dockApps } from '../phoneApps'
import { themeStyleOf } from '../themes/themeStyle'
import styles from './DesktopPreview.module.css'

const native = themeStyleOf(undefined)

/** The phone's screen at this moment, with its apps in their first order. It stands still. */
export function PhoneHomeScreenPainter() {
  const now = new Date()
  return (
    <div className={styles.screen}>
      <div className={styles.status}>
        {now.getHours()}:{twoDigits(now.getMinutes())}
        <span>
          <Icon name="signal_cellular_alt" size={18} />
          <Icon name="wifi" size={18} />
          <Icon name="battery_full" size={18} />
        </span>
      </div>
      <div className={styles.exit}>退出</div>
      <div className={styles.cards}>
        <PhoneCalendarTile isLive={false} />
        <PhoneAnalogClock isLive={false} />
      </div>
      <div className={styles.icons}>
        {desktopApps.map((app) => (
          <span key={app.id}>
            <PhoneAppIcon app={app} theme={native} />
            {app.name}
          </span>
        ))}
      </div>
      <div className={styles.dock}>
        {dockApps.map((app) => (
          <PhoneAppIcon key={app.id} app={app} theme={native} />
        ))}
      </div>
      <div className={styles.home} />
    </div>
  )
}
