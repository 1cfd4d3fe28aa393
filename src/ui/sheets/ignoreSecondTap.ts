/** For a layer that has just opened: the second tap of a quick double one would close it again. */
export function ignoreSecondTap(layer: Element) {
  for (const part of layer.children) part.animate({ pointerEvents: ['none', 'none'] }, 280)
}
