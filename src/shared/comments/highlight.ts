import { glideTo } from '@/ui/form/glideTo'

const ATTEMPTS = 8
const PAUSE = 60
const GLIDE = 420
/** How far down the screen the comment comes to rest, as a share of its height. */
const REST = 0.18

/** Brings a comment into view once it is drawn. */
export async function scrollToComment(scroller: HTMLElement | null, commentId: string): Promise<void> {
  for (let attempt = 0; scroller?.isConnected && attempt < ATTEMPTS; attempt++) {
    const row = scroller.querySelector(`[data-comment="${CSS.escape(commentId)}"]`)
    if (row) {
      const way = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top
      return glideTo(scroller, 'scrollTop', scroller.scrollTop + way - scroller.clientHeight * REST, GLIDE)
    }
    await new Promise((done) => setTimeout(done, PAUSE))
  }
}
