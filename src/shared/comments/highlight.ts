import { glideTo } from '@/ui/form/glideTo'

const ATTEMPTS = 8
const PAUSE = 60
const GLIDE = 420
/** How far down the screen the comment comes to rest, as a share of its height. */
const REST = 0.18

/** Room over and under a comment that was brought into view. */
const MARGIN = 12

type Place = (row: DOMRect, view: DOMRect) => number

/** Where somebody looks who came for this comment. */
const nearTop: Place = (row, view) => row.top - view.top - view.height * REST

/** The shortest way that shows the whole comment, or its head when it is higher than the view; none when it is seen. */
const justInside: Place = (row, view) => {
  const above = row.top - MARGIN - view.top
  const below = row.bottom + MARGIN - view.bottom
  return above < 0 ? above : Math.min(above, Math.max(0, below))
}

/** Brings a comment into view once it is drawn. */
export const scrollToComment = (scroller: HTMLElement | null, commentId: string): Promise<void> =>
  glideToComment(scroller, commentId, nearTop)

/** The same for one that somebody answers or has just written: the list moves no more than it must. */
export const revealComment = (scroller: HTMLElement | null, commentId: string): Promise<void> =>
  glideToComment(scroller, commentId, justInside)

async function glideToComment(scroller: HTMLElement | null, commentId: string, findWay: Place): Promise<void> {
  for (let attempt = 0; scroller?.isConnected && attempt < ATTEMPTS; attempt++) {
    const row = scroller.querySelector(`[data-comment="${CSS.escape(commentId)}"]`)
    if (row) {
      const way = findWay(row.getBoundingClientRect(), scroller.getBoundingClientRect())
      return way === 0 ? undefined : glideTo(scroller, 'scrollTop', scroller.scrollTop + way, GLIDE)
    }
    await new Promise((done) => setTimeout(done, PAUSE))
  }
}
