import { router } from '@/core/router'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import type { DesktopApp, DockApp } from '../phoneApps'
import { type ThemeStyle, usesNativeDesktop } from '../themes/themeStyle'
import styles from './tiles.module.css'

interface DesktopAppTileProps {
  app: DesktopApp
  theme: ThemeStyle
  /** While the icons are being arranged a tap opens nothing. */
  isEnabled: boolean
}

export function DesktopAppTile({ app, theme, isEnabled }: DesktopAppTileProps) {
  const [size, glyph] = usesNativeDesktop(theme) ? [60, 28] : [50, 24]
  return (
    <button
      type="button"
      className={styles.tile}
      aria-disabled={!isEnabled}
      onClick={() => isEnabled && void router.push(app.location)}
    >
      <PhoneAppIcon app={app} theme={theme} size={size} glyph={glyph} />
      <span className={styles.name}>{app.name}</span>
    </button>
  )
}

/** An app of the dock; its name is only spoken. */
export function DockEntry({ app, theme }: { app: DockApp; theme: ThemeStyle }) {
  const [size, glyph] = usesNativeDesktop(theme) ? [60, 28] : [54, 27]
  return (
    <button
      type="button"
      className={styles.tile}
      aria-label={app.name}
      title={app.name}
      onClick={() => void router.push(app.location)}
    >
      <PhoneAppIcon app={app} theme={theme} size={size} glyph={glyph} />
    </button>
  )
}
