const MOST_HEIGHT = 30_000
/**
 * The height may only change so often after a new text or a tap. If it depends on the frame's height, it would change
 * forever.
 */
const MOST_CHANGES = 30
/** If the page grows within this time after a tap, the tap is taken for the reason. */
const TAP_LASTS = 5000

/** The state of a card: what its page has reported and what the user has done. */
export interface CardCourse {
  /** The height of the whole page, even if it is folded. */
  readonly height: number
  readonly expanded: boolean
  /**
   * The user has tapped the page and may have changed it, so no picture may replace it and its height isn't remembered.
   */
  readonly isTouched: boolean
  /** The time of the last tap, and the height of the page before it. */
  readonly tap?: { readonly at: number; readonly height: number } | undefined
  /** Number of height changes since the last new text or tap. */
  readonly changes: number
}

export type CardNews = Readonly<
  /** The page has reported its height. The part beyond `foldedHeight` is folded. */
  | { what: 'measured'; height: number; at: number; foldedHeight: number }
  /** The height is known from an earlier time. */
  | { what: 'remembered'; height: number }
  | { what: 'tapped'; at: number }
  /** A new text was put into the same page, or the page was opened again. */
  | { what: 'written' | 'reopened' }
  /** The user has folded or unfolded the card. */
  | { what: 'folded' }
>

/** Returns the state after an event, or the same object if the event is ignored. */
export function advance(course: CardCourse, news: CardNews): CardCourse {
  const { height, expanded, tap, changes } = course
  switch (news.what) {
    case 'measured': {
      if (changes + 1 >= MOST_CHANGES) return course
      const counted = { ...course, changes: changes + 1 }
      const now = Math.min(Math.ceil(news.height), MOST_HEIGHT)
      if (Math.abs(now - height) <= 1) return counted
      const isByTap = tap !== undefined && news.at - tap.at < TAP_LASTS && now > tap.height + 8
      // unfold the card if the user has opened something in it that is now hidden
      return { ...counted, height: now, expanded: expanded || (isByTap && now > news.foldedHeight + 1) }
    }
    case 'remembered':
      return { ...course, height: news.height }
    case 'tapped':
      return { ...course, isTouched: true, tap: { at: news.at, height }, changes: 0 }
    case 'written':
      return { ...course, changes: 0 }
    case 'reopened':
      return { height, expanded, isTouched: false, changes: 0 }
    case 'folded':
      return { ...course, expanded: !expanded, tap: undefined }
  }
}
