import { type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import { type Catalogue, type Decoration, readDecoration } from '@/shared/wardrobe'

/** A look for the whole phone: wallpaper, icons and colors. */
export interface PhoneTheme extends Decoration {
  /** Identifies the icons and the desktop of the theme. */
  readonly styleKey: string
  readonly primaryHex: string
  readonly secondaryHex: string
  /** A wallpaper that is part of the app, or the URL of another one. */
  readonly wallpaperAssetKey: string
  readonly wallpaperImageUrl: string
}

export type ThemeCatalogue = Catalogue<PhoneTheme>

export const readPhoneTheme = (item: JsonObject): PhoneTheme => ({
  ...readDecoration(item),
  styleKey: readText(item.styleKey ?? item.style_key),
  primaryHex: readText(item.primaryHex ?? item.primary_hex, '#818CF8'),
  secondaryHex: readText(item.secondaryHex ?? item.secondary_hex, '#38BDF8'),
  wallpaperAssetKey: readText(item.wallpaperAssetKey ?? item.wallpaper_asset_key),
  wallpaperImageUrl: readText(item.wallpaperImageUrl ?? item.wallpaper_image_url),
})

export const readThemeCatalogue = (data: JsonObject): ThemeCatalogue => ({
  items: readObjectList(data.items, readPhoneTheme),
  energy: readInt(data.energy),
})

export const findEquipped = (catalogue: ThemeCatalogue | undefined): PhoneTheme | undefined =>
  catalogue?.items.find(({ equipped }) => equipped)
