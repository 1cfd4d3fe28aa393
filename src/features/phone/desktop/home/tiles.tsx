import { memo } from 'react'
import { router } from '@/core/router'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import type { DesktopApp, DockApp } from '../phoneApps'
import { type ThemeStyle, usesNativeDesktop } from '../themes/themeStyle'
import styles from './tiles.module.css'

interface AppProps<App> {
  app: App
  theme: ThemeStyle
}

/** Memoized, because the desktop renders again when the user lifts an icon, and the icon has to wait for that. */
export const DesktopAppTile = memo(({ app, theme }: AppProps<DesktopApp>) => {
  const [size, glyph] = usesNativeDesktop(theme) ? [60, 28] : [50, 24]
  return (
    <button type="button" className={styles.tile} onClick={() => void router.push(app.location)}>
      <PhoneAppIcon app={app} theme={theme} size={size} glyph={glyph} />
      <span className={styles.name}>{app.name}</span>
    </button>
  )
})

/** An app in the dock. Its name is only for screen readers. */
export const DockEntry = memo(({ app, theme }: AppProps<DockApp>) => {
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
})
