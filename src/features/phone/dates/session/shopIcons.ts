/*
 * Picks the icon of a shop item by looking for known words anywhere in its code, and falls back to
 * a general one if none occurs.
 */
import type { IconName } from '@/ui/Icon'

/** The icons for words in an item's code. The first match counts. */
const ICONS: readonly [words: readonly string[], icon: IconName][] = [
  [['COFFEE', 'LATTE'], 'local_cafe'],
  [['CAKE', 'SNACK', 'FRUIT'], 'bakery_dining'],
  [['DRINK', 'SODA'], 'local_drink'],
  [['FLOWER', 'BOUQUET'], 'local_florist'],
  [['BOOK', 'NOVEL'], 'menu_book'],
  [['PLUSH'], 'toys'],
  [['PHOTO', 'POSTCARD'], 'photo_camera_back'],
  [['TOKEN'], 'sports_esports'],
  [['TICKET'], 'confirmation_number'],
  [['UMBRELLA'], 'umbrella'],
  [['LANTERN'], 'light_mode'],
  [['STAR'], 'auto_awesome'],
  [['KITE'], 'air'],
]

export function sceneItemIcon(code: string): IconName {
  // The words above are in capitals, so the code has to be, too.
  const name = code.toUpperCase()
  // The order of the list decides: STARFRUIT contains FRUIT and STAR and gets `bakery_dining`.
  return ICONS.find(([words]) => words.some((word) => name.includes(word)))?.[1] ?? 'redeem'
}
