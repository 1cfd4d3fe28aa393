/** The size is only measured once and when it changes: reading it while rows are drawn would force another layout. */
const size = { width: 0, height: 0 }

function measure() {
  const { clientWidth: width, clientHeight } = document.documentElement
  // If only the height has shrunk, the keyboard is open. Cards must not fold or be drawn again because of that.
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

/** The height of the page without a keyboard. */
export const screenHeight = (): number => readSize().height

export const screenWidth = (): number => readSize().width
