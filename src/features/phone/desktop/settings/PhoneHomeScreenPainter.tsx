/*
 * Draws the home screen of the current desktop as a picture: status bar, exit label, calendar,
 * clock, icons, dock and home bar. Nothing in it reacts to taps, and both clocks are told not to
 * run. The icons have no explicit size, so they take the defaults of `PhoneAppIcon`, 60 with a
 * glyph of 28, which are also the sizes that the tiles use on a native desktop.
 */
import { ChevronDownIconPainter } from '@/ui/decorations/lineIcons'
import { twoDigits } from '../clocks/dates'
import { PhoneAnalogClock } from '../clocks/PhoneAnalogClock'
import { PhoneCalendarTile } from '../clocks/PhoneCalendarTile'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import { desktopApps, dockApps } from '../phoneApps'
import { themeStyleOf } from '../themes/themeStyle'
import styles from './DesktopPreview.module.css'

/**
 * The style without any theme, shared by all icons here, so that they don't follow the equipped
 * theme.
 */
const native = themeStyleOf(undefined)

/** A still picture of the phone's home screen, with the apps in the default order. */
export function PhoneHomeScreenPainter() {
  // Read once for each render and not kept up to date. The hour has no leading zero but the
  // minutes do, so five past nine is 9:05.
  const now = new Date()
  return (
    <div className={styles.screen}>
      <StatusBar time={`${now.getHours()}:${twoDigits(now.getMinutes())}`} />
      <div className={styles.exit}>
        <ChevronDownIconPainter />
        退出
      </div>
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

/** Time, signal, network and a full battery. */
const StatusBar = ({ time }: { time: string }) => (
  <svg className={styles.status} viewBox="0 0 390 44" aria-hidden="true">
    <text x="59" y="25">
      {time}
    </text>
    <path d="M293 26.5h3.2V31H293ZM297.8 24.2h3.2V31h-3.2ZM302.6 21.7h3.2V31h-3.2ZM307.4 19h3.2V31h-3.2Z" />
    <path className={styles.wave} d="M318.4 23.6a9.2 9.2 0 0 1 13.2 0M321 26.3a5.4 5.4 0 0 1 8 0" />
    <path d="M325 30.6l-2.1-2.1a3 3 0 0 1 4.2 0Z" />
    <rect className={styles.battery} x="339.5" y="18.5" width="23" height="12" rx="3.8" />
    <rect x="341.5" y="20.5" width="19" height="8" rx="2" />
    <rect x="363.8" y="22.4" width="1.7" height="4.2" rx="0.85" opacity="0.45" />
  </svg>
)
