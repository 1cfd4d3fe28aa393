import { glideTo } from '@/ui/form/glideTo'

const ATTEMPTS = 8
const PAUSE = 60
const GLIDE = 420
/** Where the comment comes to rest, as a share of the view's height. */
const REST = 0.18

/** The space above and below a comment that was scrolled into view. */
const MARGIN = 12

type Place = (row: DOMRect, view: DOMRect) => number

/** The distance that brings the comment near the top of the view. */
const nearTop: Place = (row, view) => row.top - view.top - view.height * REST

/** The shortest distance that shows the whole comment, or its top if it is higher than the view. */
const justInside: Place = (row, view) => {
  const above = row.top - MARGIN - view.top
  const below = row.bottom + MARGIN - view.bottom
  return above < 0 ? above : Math.min(above, Math.max(0, below))
}

/** Scrolls to a comment as soon as it is drawn. */
export const scrollToComment = (scroller: HTMLElement | null, commentId: string): Promise<void> =>
  glideToComment(scroller, commentId, nearTop)

/** Shows a comment that the user replies to or has just written, without scrolling further than necessary. */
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
