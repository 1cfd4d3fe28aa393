interface ScrolledList {
  /** The top of each section, relative to the upper edge of the visible area. */
  readonly tops: readonly number[]
  /** The section that has reached this line is the current one. */
  readonly line: number
  readonly scrollTop: number
  readonly scrollHeight: number
  readonly clientHeight: number
}

/**
 * The index of the section that the user is reading. Short sections at the end can never be scrolled to the top: so
 * near the end the line moves down, and each of them has its turn.
 */
export function sectionInView({ tops, line, scrollTop, scrollHeight, clientHeight }: ScrolledList): number {
  const most = scrollHeight - clientHeight
  const room = clientHeight - line
  const stretch = Math.min(room, most)
  const done = stretch > 0 ? 1 - Math.min(most - scrollTop, stretch) / stretch : 0
  return Math.max(
    0,
    tops.findLastIndex((top) => top <= line + done * room),
  )
}
