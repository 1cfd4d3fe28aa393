/*
 * Layers a small desktop over the selected wallpaper, either the classic one or the current one.
 * The same flag picks the wallpaper's sources and the icons, so both match. It is inert and hidden
 * from screen readers, because it is only a picture.
 */
import { PhoneWallpaperView } from '../wallpaper/PhoneWallpaperView'
import type { WallpaperSelection } from '../wallpaper/wallpaper'
import { sourcesOf } from '../wallpaper/wallpaperPictures'
import { ClassicDesktopPreview } from './ClassicDesktopPreview'
import styles from './DesktopPreview.module.css'
import { PhoneHomeScreenPainter } from './PhoneHomeScreenPainter'

interface DesktopPreviewProps {
  selection: WallpaperSelection
  isClassic: boolean
}

/** A small preview of the desktop without a theme. */
export const DesktopPreview = ({ selection, isClassic }: DesktopPreviewProps) => (
  <div className={styles.phone} aria-hidden="true" inert>
    <PhoneWallpaperView sources={sourcesOf(selection, isClassic)} />
    {isClassic ? <ClassicDesktopPreview /> : <PhoneHomeScreenPainter />}
  </div>
)
