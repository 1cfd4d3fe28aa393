import { cssColor } from '@/ui/form/color'

/** The look of a theme. All colors are CSS values. */
export interface ThemeStyle {
  readonly key: string
  readonly primary: string
  readonly secondary: string
  /** True if the background is dark. */
  readonly isDark: boolean
  readonly text: string
  readonly panel: string
  readonly border: string
  /** True if the user has chosen the classic desktop. */
  readonly isClassic: boolean
}

/** Themes with their own icons and desktop. */
const ILLUSTRATED = [
  'strawberry_candy',
  'rainy_radio',
  'cream_town',
  'star_voyage',
  'forest_mail',
  'anime_afterglow',
  'milk_paws',
  'pixel_arcade',
  'milk_peach_journal',
]
const DARK = ['rainy_radio', 'star_voyage', 'pixel_arcade']

export const isIllustrated = ({ key }: ThemeStyle): boolean => ILLUSTRATED.includes(key)

/** True for the phone's current desktop, which is neither that of a theme nor the classic one. */
export const usesNativeDesktop = (style: ThemeStyle): boolean => !style.isClassic && !isIllustrated(style)

/** Reads "#rrggbb" or "#aarrggbb". Missing digits at the beginning are zeros. */
export function readThemeColor(text: string, fallback: string): string {
  const digits = text.replace('#', '').trim()
  if (!/^[\da-f]{1,8}$/i.test(digits)) return fallback
  return cssColor(Number.parseInt(digits.length > 6 ? digits : digits.padStart(6, '0').padStart(8, 'f'), 16))
}

interface StyledTheme {
  readonly styleKey: string
  readonly primaryHex: string
  readonly secondaryHex: string
}

/** Without a theme, this is the phone's own look. */
export function themeStyleOf(theme: StyledTheme | undefined, isClassic = false): ThemeStyle {
  const key = theme ? theme.styleKey.trim().toLowerCase() : 'cloud_native'
  const secondary = readThemeColor(theme?.secondaryHex ?? '', '#38bdf8')
  const colors = { key, primary: readThemeColor(theme?.primaryHex ?? '', '#818cf8'), secondary, isClassic }
  if (key === 'milk_peach_journal')
    return {
      ...colors,
      isDark: false,
      text: '#5d5554',
      panel: 'rgb(255 253 252 / 72%)',
      border: 'rgb(185 166 163 / 72%)',
    }
  if (DARK.includes(key))
    return {
      ...colors,
      isDark: true,
      text: '#f7faff',
      panel: 'rgb(16 24 39 / 40%)',
      border: `color-mix(in srgb, ${secondary} 34%, transparent)`,
    }
  return { ...colors, isDark: false, text: '#fff', panel: 'rgb(255 255 255 / 18%)', border: 'rgb(255 255 255 / 34%)' }
}
