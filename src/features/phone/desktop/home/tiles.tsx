import { router } from '@/core/router'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import type { DesktopApp, DockApp } from '../phoneApps'
import styles from './tiles.module.css'

interface DesktopAppTileProps {
  app: DesktopApp
  /** While the icons are being arranged a tap opens nothing. */
  isEnabled: boolean
}

export const DesktopAppTile = ({ app, isEnabled }: DesktopAppTileProps) => (
  <button
    type="button"
    className={styles.tile}
    aria-disabled={!isEnabled}
    onClick={() => isEnabled && void router.push(app.location)}
  >
    <PhoneAppIcon app={app} />
    <span className={styles.name}>{app.name}</span>
  </button>
)

/** An app of the dock; its name is only spoken. */
export const DockEntry = ({ app }: { app: DockApp }) => (
  <button
    type="button"
    className={styles.tile}
    aria-label={app.name}
    title={app.name}
    onClick={() => void router.push(app.location)}
  >
    <PhoneAppIcon app={app} />
  </button>
)
