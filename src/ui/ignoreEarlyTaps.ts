import { lastPressAt } from '@/core/router/guardTaps'

/** What appears this long after the last tap surprises the user. */
const SURPRISE = 1_000

const ignoreTaps = (part: Element, duration: number) => part.animate({ pointerEvents: ['none', 'none'] }, duration)

/**
 * For something that has just appeared, such as a sheet, or a paid button that replaces another one: it ignores taps
 * until users can have seen it. If they are waiting for it, they tap sooner. Use this as the `ref` of an element around
 * it that is created with it.
 */
export function ignoreEarlyTaps(place: HTMLElement | null, duration = 400) {
  const isExpected = performance.now() - lastPressAt() < SURPRISE
  for (const part of place?.children ?? []) ignoreTaps(part, isExpected ? duration / 2 : duration)
}

/** For an answer that costs something, see `ignoreEarlyTaps`. Very slow double taps are ignored, too. */
export function ignoreEarlyPayment(place: HTMLElement | null) {
  if (place) place.dataset.careful = ''
  ignoreEarlyTaps(place, 600)
}

/**
 * For something that appears by itself, such as a banner: for a moment, taps on it reach what it covers. Use this as its
 * `ref`.
 */
export function letTapsThrough(part: HTMLElement | null): void {
  if (part) ignoreTaps(part, 600)
}
