import { createHtmlCard } from './htmlCard'
import { screenHeight } from './screenHeight'

/** How long to wait for a card's picture before continuing with the next card. */
const MOST_MS = 3000
const SCROLL_PAUSE = 700

interface CardsAhead {
  /** The HTML of the cards. Those that the user will probably see first come first. */
  readonly texts: readonly string[]
  readonly textColor: number
  readonly scriptsAllowed: boolean
  /** The exact width of a card, because its picture only fits that width. */
  readonly width: number
}

// Safari doesn't have `requestIdleCallback`
const idle = (run: () => void) =>
  'requestIdleCallback' in globalThis ? requestIdleCallback(run, { timeout: 2000 }) : setTimeout(run, 200)

/**
 * Draws cards in the background while the phone is idle, one at a time and invisibly. When the user scrolls to them,
 * their pictures are shown at once and at their full height. Returns a function that stops this.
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
      // don't slow down scrolling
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
