import { useMemo } from 'react'
import { useHolder } from '@/core/holders'
import { resolveMediaUrl } from '@/core/media/addresses'
import { assetUrl } from '@/ui/assetUrl'
import { appearance } from '../appearance'
import { findEquipped, type PhoneTheme } from '../themes/phoneTheme'
import { themes } from '../themes/themes'
import { DEFAULT_WALLPAPER, type WallpaperSelection, wallpaper } from './wallpaper'
import { loadWallpaper, sourcesOf, type WallpaperSource } from './wallpaperPictures'

/** A theme's own wallpaper; nothing when it has none. Its key only finds what ships with the app. */
export const themePictureOf = (theme: PhoneTheme | undefined): string | undefined =>
  theme && (assetUrl(theme.wallpaperAssetKey) ?? (resolveMediaUrl(theme.wallpaperImageUrl) || undefined))

/** What lies behind the desktop: the theme's picture, or else what the user has chosen. */
function findSources(theme: PhoneTheme | undefined, selection: WallpaperSelection | undefined, isClassic = false) {
  const address = themePictureOf(theme)
  const chosen = sourcesOf(selection ?? DEFAULT_WALLPAPER, isClassic)
  return address ? [{ address }, ...chosen] : chosen
}

export function useDesktopWallpaper(theme: PhoneTheme | undefined): readonly WallpaperSource[] {
  const selection = useHolder(wallpaper.state).value
  const isClassic = useHolder(appearance.state).value?.isClassic
  return useMemo(() => findSources(theme, selection, isClassic), [theme, selection, isClassic])
}

/** Has it ready before the desktop shows. */
export async function prepareDesktopWallpaper(): Promise<void> {
  await Promise.all([wallpaper.ensure(), appearance.ensure(), themes.ensure()])
  const theme = findEquipped(themes.state.get().value)
  await loadWallpaper(findSources(theme, wallpaper.state.get().value, appearance.state.get().value?.isClassic))
}
