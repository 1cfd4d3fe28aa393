/*
 * Draws a still, small version of the classic desktop: the date, then the icons and the dock, with
 * the panel colors of the classic style as CSS variables.
 */
import type { CSSProperties } from 'react'
import { PhoneDateTile } from '../clocks/PhoneDateTile'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import { desktopApps, dockApps } from '../phoneApps'
import { themeStyleOf } from '../themes/themeStyle'
import styles from './DesktopPreview.module.css'

/**
 * Computed once for the module. Each icon gets it explicitly, because `PhoneAppIcon` would
 * otherwise use the equipped theme.
 */
const classic = themeStyleOf(undefined, true)

/** The classic desktop, with its apps in the default order. */
export const ClassicDesktopPreview = () => (
  <div
    className={styles.screen}
    style={{ '--theme-panel': classic.panel, '--theme-border': classic.border } as CSSProperties}
  >
    <div className={styles.date}>
      <PhoneDateTile isJournal={false} isLive={false} />
    </div>
    <div className={styles.classicIcons}>
      {desktopApps.map((app) => (
        <PhoneAppIcon key={app.id} app={app} theme={classic} size={56} glyph={27} />
      ))}
    </div>
    <div className={styles.classicDock}>
      {dockApps.map((app) => (
        <PhoneAppIcon key={app.id} app={app} theme={classic} size={56} glyph={27} />
      ))}
    </div>
  </div>
)
