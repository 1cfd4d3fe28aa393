import { type CSSProperties, useState } from 'react'
import { useHolder } from '@/core/holders'
import { PhoneAnalogClock } from '../clocks/PhoneAnalogClock'
import { PhoneCalendarTile } from '../clocks/PhoneCalendarTile'
import { dockApps } from '../phoneApps'
import glass from '../wallpaper/glass.module.css'
import { PhoneWallpaperView } from '../wallpaper/PhoneWallpaperView'
import { wallpaper } from '../wallpaper/wallpaper'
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

/** The phone's home screen: wallpaper, calendar and clock, the apps in the user's order, and the dock. */
export function DesktopHome({ isFirst }: DesktopHomeProps) {
  const [isWaking, setWaking] = useState(isFirst)
  const selection = useHolder(wallpaper.state)
  const apps = useHolder(desktopLayout.state)
  const frost = useWallpaperPictures(selection)?.frost
  const [isEditing, setEditing] = useState(false)
  const reset = () => {
    void desktopLayout.reset()
    setEditing(false)
  }
  return (
    <main
      className={styles.desktop}
      data-waking={isWaking || undefined}
      onAnimationEnd={() => setWaking(false)}
      // a photo, an icon and a button each have one of the browser's own
      onContextMenu={(event) => event.preventDefault()}
      style={{ '--desktop-frost': frost && `url(${frost})` } as CSSProperties}
    >
      <PhoneWallpaperView selection={selection} />
      <div className={styles.veil} />
      <div className={styles.content}>
        <header className={styles.header}>
          {isEditing ? <DesktopEditBar onReset={reset} onDone={() => setEditing(false)} /> : <PhoneExitPill />}
        </header>
        <div className={styles.cards}>
          <PhoneCalendarTile />
          <PhoneAnalogClock />
        </div>
        <ReorderGrid
          items={apps}
          isEditing={isEditing}
          onEditingRequested={() => setEditing(true)}
          onReorder={(from, to) => void desktopLayout.move(from, to)}
        >
          {(app) => <DesktopAppTile app={app} isEnabled={!isEditing} />}
        </ReorderGrid>
        <nav className={`${glass.glass} ${glass.dock} ${styles.dock}`}>
          {dockApps.map((app) => (
            <DockEntry key={app.id} app={app} />
          ))}
        </nav>
      </div>
    </main>
  )
}
