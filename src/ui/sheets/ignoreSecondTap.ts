import { DOUBLE_TAP_PIXELS, lastPress } from '@/core/router/secondTap'

/** A layer that opens this long after the last tap surprises the user. */
const SURPRISE = 1_000

const ignoreTaps = (part: Element, duration: number) => part.animate({ pointerEvents: ['none', 'none'] }, duration)

/** Ignores taps near the last one, until the user taps somewhere else. */
function coverLastPress(duration: number) {
  const cover = document.createElement('div')
  Object.assign(cover.style, {
    position: 'fixed',
    zIndex: '9999',
    left: `${lastPress.x - DOUBLE_TAP_PIXELS}px`,
    top: `${lastPress.y - DOUBLE_TAP_PIXELS}px`,
    width: `${2 * DOUBLE_TAP_PIXELS}px`,
    height: `${2 * DOUBLE_TAP_PIXELS}px`,
  })
  // the focus stays in the layer
  cover.addEventListener('mousedown', (event) => event.preventDefault())
  document.body.append(cover)
  const stop = new AbortController()
  const remove = () => {
    cover.remove()
    stop.abort()
  }
  window.addEventListener('pointerdown', ({ target }) => target !== cover && remove(), { signal: stop.signal })
  setTimeout(remove, duration)
}

/**
 * Ignores taps on a layer that has just opened: the second tap of a double tap would press something in it. Fast users
 * tap the next button on purpose as soon as they see it, so taps farther away are ignored for half of the time only.
 */
export function ignoreSecondTap(layer: Element, duration = 400) {
  const isExpected = performance.now() - lastPress.at < SURPRISE
  for (const part of layer.children) ignoreTaps(part, isExpected ? duration / 2 : duration)
  if (isExpected) coverLastPress(duration)
}

/**
 * Ignores taps beside a layer that has just opened. They are ignored for longer, because nobody closes it so soon on
 * purpose, but the second tap of a slow double tap would.
 */
export const ignoreTapBeside = (shade: Element) => void ignoreTaps(shade, 600)

/**
 * For something that appears where the user may be about to tap, such as a paid button that replaces another one. Use
 * this as the `ref` of an element around it that is created with it.
 */
export function waitForNewTap(place: HTMLElement | null): void {
  if (place) ignoreSecondTap(place, 600)
}

/**
 * For something that appears by itself, such as a banner: for a moment, taps on it reach what it covers. Use this as its
 * `ref`. Unlike `waitForNewTap`, this never blocks a tap elsewhere.
 */
export function letTapsThrough(part: HTMLElement | null): void {
  if (part) ignoreTaps(part, 600)
}
