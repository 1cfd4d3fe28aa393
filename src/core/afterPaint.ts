/** A tab that nobody sees draws no frames. */
const LONGEST_FRAME_MS = 500

/**
 * Runs something when the next frame has been drawn; answers the way to stop. A timer of a fixed length would go off
 * before that on a slow phone, and hold the frame up. Outside a browser there is nothing to wait for.
 */
export function afterPaint(action: () => void): () => void {
  const hasFrames = typeof requestAnimationFrame !== 'undefined'
  if (!hasFrames) {
    const timer = setTimeout(action)
    return () => clearTimeout(timer)
  }
  let timer = setTimeout(() => {
    cancelAnimationFrame(frame)
    action()
  }, LONGEST_FRAME_MS)
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer)
    timer = setTimeout(action)
  })
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}
