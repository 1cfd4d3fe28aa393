interface ScrolledList {
  /** Where each section begins, measured from the upper edge of what is visible. */
  readonly tops: readonly number[]
  /** Below this a section has come far enough up to be the one that is read. */
  readonly line: number
  readonly scrollTop: number
  readonly scrollHeight: number
  readonly clientHeight: number
}

/**
 * The section that somebody reads. On the last stretch the line moves down to the end of the list: short last sections
 * never get to the top, and each has its turn all the same.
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
