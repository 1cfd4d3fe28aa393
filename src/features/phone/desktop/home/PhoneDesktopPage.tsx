import { useEffect, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'
import { CrossFade } from '@/ui/CrossFade'
import { prepareDesktopWallpaper } from '../wallpaper/desktopWallpaper'
import { DesktopHome } from './DesktopHome'
import { desktopLayout } from './desktopLayout'
import { PhoneBootSplash } from './PhoneBootSplash'
import styles from './PhoneDesktopPage.module.css'

const BOOT_MS = 1400
/** The phone starts only once after each start of the app. */
let hasBooted = false

/** Runs behind the splash, so that the desktop is complete in its first frame. */
const prepareDesktop = () => Promise.all([desktopLayout.load(), prepareDesktopWallpaper()])

export default function PhoneDesktopPage() {
  const [isOn, setOn] = useState(hasBooted)
  const [isFirst] = useState(!hasBooted)
  useEffect(() => {
    if (isOn) return
    const stopWaiting = afterPaint(() => prepareDesktop().catch(console.error))
    const timer = setTimeout(() => {
      hasBooted = true
      setOn(true)
    }, BOOT_MS)
    return () => {
      stopWaiting()
      clearTimeout(timer)
    }
  }, [isOn])
  return (
    <div className={styles.page}>
      <CrossFade name={isOn ? 'home' : 'boot'} ms={320}>
        {isOn ? <DesktopHome isFirst={isFirst} /> : <PhoneBootSplash />}
      </CrossFade>
    </div>
  )
}
