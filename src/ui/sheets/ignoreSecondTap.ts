const ignoreTaps = (part: Element, duration: number) => part.animate({ pointerEvents: ['none', 'none'] }, duration)

/** Ignores taps on a layer that has just opened: the second tap of a double tap would press something in it. */
export function ignoreSecondTap(layer: Element, duration = 400) {
  for (const part of layer.children) ignoreTaps(part, duration)
}

/**
 * Ignores taps beside a layer that has just opened. They are ignored for longer, because nobody closes it so soon on
 * purpose, but the second tap of a slow double tap would.
 */
export const ignoreTapBeside = (shade: Element) => void ignoreTaps(shade, 600)

/**
 * For a button that costs something and replaces another one, because a slow double tap could press both. Use this as
 * the `ref` of an element around the button that is made anew with it.
 */
export function waitForNewTap(place: HTMLElement | null): void {
  if (place) ignoreSecondTap(place, 600)
}
