const WAY = 48

/** How much of a layer shows that is complete when the page is scrolled to `point` and begins a little before. */
export const fadeAmount = (point: number, offset: number): number =>
  Math.min(Math.max((offset - point + WAY) / WAY, 0), 1)
