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

/** Drawn anew only with another theme: a finger that lifts an icon waits for whatever is drawn then. */
export const DesktopAppTile = memo(({ app, theme }: AppProps<DesktopApp>) => {
  const [size, glyph] = usesNativeDesktop(theme) ? [60, 28] : [50, 24]
  return (
    <button type="button" className={styles.tile} onClick={() => void router.push(app.location)}>
      <PhoneAppIcon app={app} theme={theme} size={size} glyph={glyph} />
      <span className={styles.name}>{app.name}</span>
    </button>
  )
})

/** An app of the dock; its name is only spoken. */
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
