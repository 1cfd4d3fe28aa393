import { useMemo } from 'react'
import { useHolder } from '@/core/holders'
import { resolveMediaUrl } from '@/core/media/addresses'
import { assetUrl } from '@/ui/assetUrl'
import { appearance } from '../appearance'
import { findEquipped, type PhoneTheme } from '../themes/phoneTheme'
import { themes } from '../themes/themes'
import { DEFAULT_WALLPAPER, type WallpaperSelection, wallpaper } from './wallpaper'
import { loadWallpaper, sourcesOf, type WallpaperSource } from './wallpaperPictures'

/**
 * Returns the URL of a theme's wallpaper, or undefined if it has none. `wallpaperAssetKey` only works for pictures that
 * are part of the app.
 */
export const themePictureOf = (theme: PhoneTheme | undefined): string | undefined =>
  theme && (assetUrl(theme.wallpaperAssetKey) ?? (resolveMediaUrl(theme.wallpaperImageUrl) || undefined))

/** The wallpapers for the desktop: that of the theme or, if it has none, the one that the user has chosen. */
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

/** Loads the wallpaper before the desktop is shown. */
export async function prepareDesktopWallpaper(): Promise<void> {
  await Promise.all([wallpaper.ensure(), appearance.ensure(), themes.ensure()])
  const theme = findEquipped(themes.state.get().value)
  await loadWallpaper(findSources(theme, wallpaper.state.get().value, appearance.state.get().value?.isClassic))
}
