/** Ignores taps on a layer that has just opened: the second tap of a double tap would close it again. */
export function ignoreSecondTap(layer: Element, duration = 400) {
  for (const part of layer.children) part.animate({ pointerEvents: ['none', 'none'] }, duration)
}
