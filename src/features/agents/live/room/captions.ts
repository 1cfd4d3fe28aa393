import { stateHolder, type Watchable } from '@/core/holders'
import { graphemes } from '@/ui/text/graphemes'
import type { LiveReply } from '../records/messages'
import { type LivingPage, pageTimers } from './pageTimers'

export const LETTER_MS = 45
const HOLD_MS = 3500
/** The duration of the card's fade-out in CSS. */
const FADE_MS = 360

export interface Caption {
  readonly reply: LiveReply
  readonly letters: readonly string[]
  /** A time of `performance.now()`. The number of visible letters is calculated from it. */
  readonly startedAt: number
  readonly isLeaving: boolean
}

/** Shows the streamer's sentences one after the other. Each is written letter by letter and stays for a moment. */
export function createCaptions(page: LivingPage) {
  const shown = stateHolder<Caption | undefined>(undefined)
  const { after } = pageTimers(page)
  let waiting: readonly LiveReply[] = []

  function showNext() {
    const [reply, ...rest] = waiting
    if (!reply || shown.get()) return
    waiting = rest
    const letters = graphemes(reply.content)
    shown.set({ reply, letters, startedAt: performance.now(), isLeaving: false })
    after('hide', letters.length * LETTER_MS + HOLD_MS, () => {
      shown.set((caption) => caption && { ...caption, isLeaving: true })
      after('hide', FADE_MS, () => {
        shown.set(undefined)
        showNext()
      })
    })
  }

  return {
    shown: shown as Watchable<Caption | undefined>,
    add(reply: LiveReply) {
      if (!page.alive) return
      waiting = [...waiting, reply]
      showNext()
    },
  }
}
