/*
 * Draws small pictures of themes: a whole phone for the preview and a thumbnail for the list. Both
 * turn the theme into a `ThemeStyle` and pass its colors down as CSS variables. The phone then
 * shows either the native home screen or `ThemedDesktop`, on top of the wallpaper that the desktop
 * would have with this theme.
 */
import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PhoneAppIcon } from '../icons/PhoneAppIcon'
import { type DesktopApp, desktopApps } from '../phoneApps'
import { PhoneHomeScreenPainter } from '../settings/PhoneHomeScreenPainter'
import { themePictureOf, useDesktopWallpaper } from '../wallpaper/desktopWallpaper'
import { PhoneWallpaperView } from '../wallpaper/PhoneWallpaperView'
import type { PhoneTheme } from './phoneTheme'
import styles from './ThemePreview.module.css'
import { type ThemeStyle, themeStyleOf, usesNativeDesktop } from './themeStyle'

/**
 * The order here is the order of the icons in the preview. `satisfies` makes the compiler reject
 * an id that no desktop app has.
 */
const SHOWN = ['chat', 'mail', 'store', 'date', 'games', 'settings', 'wallet', 'themes'] satisfies DesktopApp['id'][]
/** Stronger colors for two icons that would be hard to see at this size. */
const COLORS: Partial<Record<DesktopApp['id'], string>> = { games: '#ef6b67', settings: '#718096' }
/**
 * An id without an app adds nothing to the list. The apps are copied, so the stronger colors stay
 * out of `desktopApps`.
 */
const previewApps = SHOWN.flatMap((id) =>
  desktopApps.filter((app) => app.id === id).map((app) => ({ ...app, color: COLORS[id] ?? app.color })),
)

/**
 * The cast is needed because `CSSProperties` doesn't know custom properties.
 */
const colorsOf = ({ text, panel, border, primary, secondary }: ThemeStyle) =>
  ({
    '--text-color': text,
    '--panel': panel,
    '--border': border,
    '--primary': primary,
    '--secondary': secondary,
  }) as CSSProperties

interface ThemePreviewPhoneProps {
  /** undefined for the phone's own look */
  theme: PhoneTheme | undefined
  /**
   * Only matters for themes without their own desktop: `ocean_breeze` changes from the native to
   * the themed desktop, while `rainy_radio` shows the themed one either way.
   */
  isClassic: boolean
}

export function ThemePreviewPhone({ theme, isClassic }: ThemePreviewPhoneProps) {
  const style = themeStyleOf(theme, isClassic)
  // Starts with the theme's own picture if it has one, followed by the sources of the user's
  // chosen wallpaper.
  const wallpaper = useDesktopWallpaper(theme)
  return (
    <div className={styles.phone} style={colorsOf(style)} aria-hidden="true">
      <div className={styles.screen}>
        <PhoneWallpaperView sources={wallpaper} />
        {usesNativeDesktop(style) ? (
          <div className={styles.native}>
            <PhoneHomeScreenPainter />
          </div>
        ) : (
          <ThemedDesktop style={style} />
        )}
      </div>
    </div>
  )
}

/**
 * The time and date are fixed samples. `style.key` is already trimmed and in lower case, so it can
 * be compared directly.
 */
const ThemedDesktop = ({ style }: { style: ThemeStyle }) => (
  <>
    <div className={styles.status}>
      9:41
      <span>
        <Icon name="signal_cellular_alt" size={11} />
        <Icon name="battery_full" size={11} />
      </span>
    </div>
    {style.key === 'milk_peach_journal' ? (
      <div className={styles.journal}>
        <strong>09:41</strong>
        <span>{'08月05日  星期二'}</span>
      </div>
    ) : (
      <div className={styles.date}>8月5日</div>
    )}
    <div className={styles.icons}>
      {previewApps.map((app) => (
        <PhoneAppIcon key={app.id} app={app} theme={style} size={27} glyph={13} />
      ))}
    </div>
  </>
)

/** A theme's wallpaper with one of its icons. */
export function ThemeThumbnail({ theme }: { theme: PhoneTheme }) {
  // `isClassic` keeps its default here, so this style doesn't depend on the desktop that the user
  // has chosen.
  const style = themeStyleOf(theme)
  // Takes whichever app is first in `desktopApps`, so a new order there changes this icon.
  const [chat] = desktopApps
  return (
    <span className={styles.thumbnail} style={colorsOf(style)}>
      <CachedImageView className={styles.picture} src={themePictureOf(theme) ?? ''} />
      <PhoneAppIcon app={chat} theme={style} size={30} glyph={15} />
    </span>
  )
}
