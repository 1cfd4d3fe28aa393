import type { PressPoint } from '@/ui/useLongPress'

export const MENU_WIDTH = 196

interface Room {
  readonly width: number
  readonly height: number
  /** The heights that the phone's own bars cover. */
  readonly top: number
  readonly bottom: number
}

const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)

/** Places the menu above the finger, or below it if there is no space above. */
export function placeBubbleMenu(press: PressPoint, room: Room, entries: number): { left: number; top: number } {
  const height = 46 * entries + 14
  const above = press.y - height - 12
  const top = above < room.top + 12 ? press.y + 12 : above
  return {
    left: clamp(press.x - MENU_WIDTH / 2, 12, room.width - MENU_WIDTH - 12),
    top: Math.min(top, room.height - room.bottom - height - 12),
  }
}
