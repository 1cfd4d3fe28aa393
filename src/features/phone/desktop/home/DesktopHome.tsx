/*
 * Puts the home screen together and holds its two passing states, waking and editing. Theme and
 * wallpaper decide between the native and the themed layout, and reach the style sheet as data
 * attributes and custom properties on the main element. The app order lives in `desktopLayout`:
 * the grid reports moves, the layout changes its state, and the new order comes back through the
 * holder. Editing begins at the grid's request and ends with the done button or with going back.
 */
import { type CSSProperties, memo, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { appearance } from '../appearance'
import { PhoneAnalogClock } from '../clocks/PhoneAnalogClock'
import { PhoneCalendarTile } from '../clocks/PhoneCalendarTile'
import { PhoneDateTile } from '../clocks/PhoneDateTile'
import { dockApps } from '../phoneApps'
import { type ThemeStyle, usesNativeDesktop } from '../themes/themeStyle'
import { useEquippedTheme, useThemeStyle } from '../themes/useThemeStyle'
import { useDesktopWallpaper } from '../wallpaper/desktopWallpaper'
import glass from '../wallpaper/glass.module.css'
import { PhoneWallpaperView } from '../wallpaper/PhoneWallpaperView'
import { useIsBrightOnTop } from '../wallpaper/topBrightness'
import { useWallpaperPictures } from '../wallpaper/wallpaperPictures'
import { DesktopEditBar, PhoneExitPill } from './DesktopBars'
import styles from './DesktopHome.module.css'
import { desktopLayout } from './desktopLayout'
import { ReorderGrid } from './ReorderGrid'
import { DesktopAppTile, DockEntry } from './tiles'

interface DesktopHomeProps {
  /** the phone has just started */
  isFirst: boolean
}

/** The phone's home screen: wallpaper, date and time, the apps in the user's order, and the dock. */
export function DesktopHome({ isFirst }: DesktopHomeProps) {
  // Takes `isFirst` only at mounting. The first animation end that reaches the main element clears
  // it, also one from a child, since that event bubbles.
  const [isWaking, setWaking] = useState(isFirst)
  const apps = useHolder(desktopLayout.state)
  const theme = useThemeStyle()
  const wallpaper = useDesktopWallpaper(useEquippedTheme())
  const pictures = useWallpaperPictures(wallpaper)
  const isNative = usesNativeDesktop(theme)
  // The empty object stands in when the list has no first entry, because the `in` checks below
  // would throw on `undefined`.
  const [behind = {}] = wallpaper
  // Counts as day until the stored settings have been loaded.
  const isNight = useHolder(appearance.state).value?.isNight ?? false
  const screen = useRef<HTMLElement>(null)
  // The picture is passed on only for an own wallpaper on the native desktop, and is `undefined`
  // until the pictures are there.
  const address = isNative && 'own' in behind ? pictures?.picture : undefined
  const isBright = useIsBrightOnTop({ screen, address, isNight })
  const [isEditing, setEditing] = useState(false)
  // Going back during editing ends the editing and answers false; otherwise the answer is true.
  // `isEditing` keeps the value of this render, so the call above it doesn't change the answer.
  useBackGuard(() => {
    setEditing(false)
    return !isEditing
  })
  return (
    <main
      ref={screen}
      className={styles.desktop}
      data-layout={isNative ? 'native' : 'themed'}
      data-theme={theme.key}
      data-pictured={'address' in behind || undefined}
      data-bright={isBright || undefined}
      data-waking={isWaking || undefined}
      onAnimationEnd={() => setWaking(false)}
      // browsers have their own menus for pictures and buttons
      onContextMenu={(event) => event.preventDefault()}
      style={colorsOf(theme, pictures?.frost)}
    >
      <PhoneWallpaperView sources={wallpaper} />
      <div className={styles.veil} />
      <div className={styles.content}>
        <header className={styles.header}>
          {isEditing ? (
            <DesktopEditBar onReset={() => void desktopLayout.reset()} onDone={() => setEditing(false)} />
          ) : (
            <PhoneExitPill />
          )}
        </header>
        <DesktopCards theme={theme} />
        <ReorderGrid
          items={apps}
          isEditing={isEditing}
          onEditingRequested={() => setEditing(true)}
          onReorder={(from, to) => void desktopLayout.move(from, to)}
        >
          {(app) => <DesktopAppTile app={app} theme={theme} />}
        </ReorderGrid>
        <nav className={`${glass.glass} ${glass.dock} ${styles.dock}`}>
          {dockApps.map((app) => (
            <DockEntry key={app.id} app={app} theme={theme} />
          ))}
        </nav>
      </div>
    </main>
  )
}

/**
 * The cast is needed because `CSSProperties` doesn't know custom properties. Without a frost
 * picture the value is `undefined`, and React leaves that property out.
 */
const colorsOf = ({ text, panel, border }: ThemeStyle, frost: string | undefined) =>
  ({
    '--theme-text': text,
    '--theme-panel': panel,
    '--theme-border': border,
    '--desktop-frost': frost && `url(${frost})`,
  }) as CSSProperties

/**
 * Memoized on the theme, so switching the edit mode or moving an icon doesn't render the clocks
 * and the calendar again.
 */
const DesktopCards = memo(({ theme }: { theme: ThemeStyle }) =>
  usesNativeDesktop(theme) ? (
    <div className={styles.cards}>
      <PhoneCalendarTile />
      <PhoneAnalogClock />
    </div>
  ) : (
    <PhoneDateTile isJournal={theme.key === 'milk_peach_journal'} />
  ),
)
