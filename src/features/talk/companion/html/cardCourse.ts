const MOST_HEIGHT = 30_000
/** Changes of height that one text or tap may cause: a page whose height depends on its frame's would never end. */
const MOST_CHANGES = 30
/** So long a tap counts as the reason why the page grows. */
const TAP_LASTS = 5000

/** What a card has heard of its page, and what its reader has done. */
export interface CardCourse {
  /** Of the whole page, folded or not. */
  readonly height: number
  readonly expanded: boolean
  /** What it shows is the reader's by now: no picture of the text says the same. */
  readonly isTouched: boolean
  /** When it was tapped last, and how high it was then. */
  readonly tap?: { readonly at: number; readonly height: number } | undefined
  /** Since it got its text, or was tapped. */
  readonly changes: number
}

export type CardNews = Readonly<
  /** The page itself tells its height; of what is higher than `foldedHeight` the rest is folded away. */
  | { what: 'measured'; height: number; at: number; foldedHeight: number }
  /** It is known from an earlier time. */
  | { what: 'remembered'; height: number }
  | { what: 'tapped'; at: number }
  /** Another text has gone into the same page; or another page is opened. */
  | { what: 'written' | 'reopened' }
  /** The reader has folded the rest away, or back. */
  | { what: 'folded' }
>

/** The one step by which a card goes on. Answers the same when the news count for nothing. */
export function advance(course: CardCourse, news: CardNews): CardCourse {
  const { height, expanded, tap, changes } = course
  switch (news.what) {
    case 'measured': {
      if (changes + 1 >= MOST_CHANGES) return course
      const counted = { ...course, changes: changes + 1 }
      const now = Math.min(Math.ceil(news.height), MOST_HEIGHT)
      if (Math.abs(now - height) <= 1) return counted
      const isByTap = tap !== undefined && news.at - tap.at < TAP_LASTS && now > tap.height + 8
      // whoever opens something in the page wants to see it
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
