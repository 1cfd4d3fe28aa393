/** To ask the page for its size makes the browser lay it out at once: not in the middle of drawing rows. */
const size = { width: 0, height: 0 }

function measure() {
  const { clientWidth: width, clientHeight } = document.documentElement
  // At the same width a lower page has a keyboard over it: a card must neither fold nor be drawn anew because of that.
  size.height = width === size.width ? Math.max(size.height, clientHeight) : clientHeight
  size.width = width
}

function readSize() {
  if (size.width === 0) {
    measure()
    addEventListener('resize', measure)
  }
  return size
}

/** How high the page is without a keyboard. */
export const screenHeight = (): number => readSize().height

export const screenWidth = (): number => readSize().width
