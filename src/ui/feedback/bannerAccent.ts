import type { IconName } from '../Icon'

const PINK = '#ff7a8a'
const BY_ICON: Partial<Record<IconName, string>> = {
  error_outline: PINK,
  notification_important: PINK,
  favorite: '#ff8db7',
  bolt: '#ffc66d',
  local_fire_department: '#ffc66d',
  check_circle: '#78d8b5',
  card_giftcard: '#ffb3c9',
  redeem: '#ffb3c9',
}

/**
 * The color in which a banner glows. Callers ask for plain red or plum as a warning: both become a softer pink that
 * fits the dark glass. Any other wish is ignored, and the icon's own color is used, so that banners look alike
 * everywhere.
 */
export function bannerAccentColor(icon: IconName, wish?: string): string {
  const warns = wish !== undefined && ['#f44336', '#4a324e'].includes(wish.toLowerCase())
  return warns ? PINK : (BY_ICON[icon] ?? '#b9a4ff')
}
