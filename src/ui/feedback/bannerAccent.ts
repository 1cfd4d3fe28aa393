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
 * The color that a banner glows in. Callers ask for warnings in plain red or plum; both become the softer pink that
 * suits the dark glass. Any other wish gives way to the icon's own color, so that banners look alike everywhere.
 */
export function bannerAccentColor(icon: IconName, wish?: string): string {
  const warns = wish !== undefined && ['#f44336', '#4a324e'].includes(wish.toLowerCase())
  return warns ? PINK : (BY_ICON[icon] ?? '#b9a4ff')
}
