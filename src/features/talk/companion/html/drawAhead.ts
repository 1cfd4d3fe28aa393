import { createHtmlCard } from './htmlCard'
import { screenHeight } from './screenHeight'

/** A card that takes longer than this to come to rest never will. */
const MOST_MS = 3000
const SCROLL_PAUSE = 700

interface CardsAhead {
  /** HTML of the cards, in the order in which they are likely to be seen. */
  readonly texts: readonly string[]
  readonly textColor: number
  readonly scriptsAllowed: boolean
  /** Of a card, to the pixel. */
  readonly width: number
}

// Safari has none
const idle = (run: () => void) =>
  'requestIdleCallback' in globalThis ? requestIdleCallback(run, { timeout: 2000 }) : setTimeout(run, 200)

/**
 * Draws cards while nobody does anything, one at a time and out of sight, so that whoever scrolls to them meets pictures
 * at their full height instead of pages that open. Answers the way to stop.
 */
export function drawCardsAhead(room: HTMLElement, { texts, textColor, scriptsAllowed, width }: CardsAhead): () => void {
  const place = document.createElement('div')
  place.inert = true
  place.style.cssText = `position:absolute;top:0;left:0;width:${width}px;height:0;overflow:hidden;visibility:hidden`
  room.append(place)
  const waiting = [...texts]
  let scrolledAt = Number.NEGATIVE_INFINITY
  const noteScroll = () => {
    scrolledAt = performance.now()
  }
  room.addEventListener('scroll', noteScroll, { passive: true })
  let closeCard: (() => void) | undefined
  let isOver = false
  let resting: ReturnType<typeof setTimeout> | undefined

  const drawNext = () => {
    closeCard?.()
    closeCard = undefined
    const html = waiting.shift()
    if (html === undefined || isOver) return
    const input = { html, textColor, scriptsAllowed, introMode: false, viewportHeight: screenHeight() }
    const card = createHtmlCard(input, 0, 0)
    if (!card.needsDrawing(width)) return drawNext()
    const draw = () => {
      if (isOver) return
      // whoever scrolls now needs the phone for that
      if (performance.now() - scrolledAt < SCROLL_PAUSE) {
        resting = setTimeout(draw, SCROLL_PAUSE)
        return
      }
      const goOn = () => {
        clearTimeout(timer)
        stopWatching()
        drawNext()
      }
      const timer = setTimeout(goOn, MOST_MS)
      const stopWatching = card.state.watch(({ rests }) => rests && goOn())
      const detach = card.attach(place)
      closeCard = () => {
        clearTimeout(timer)
        stopWatching()
        detach()
      }
    }
    idle(draw)
  }
  drawNext()
  return () => {
    isOver = true
    clearTimeout(resting)
    room.removeEventListener('scroll', noteScroll)
    closeCard?.()
    place.remove()
  }
}
