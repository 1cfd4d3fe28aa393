const WAY = 48

/** Returns the opacity of a layer that fades in while the page is scrolled, and is fully visible at `point`. */
export const fadeAmount = (point: number, offset: number): number =>
  Math.min(Math.max((offset - point + WAY) / WAY, 0), 1)
