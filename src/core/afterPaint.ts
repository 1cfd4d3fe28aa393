/** A tab that nobody sees draws no frames. */
const LONGEST_FRAME_MS = 500

/** Runs something when the next frame has been drawn, which is later than a timer on a slow phone; answers the way to stop. */
export function afterPaint(action: () => void): () => void {
  let timer = setTimeout(action, LONGEST_FRAME_MS)
  if (typeof requestAnimationFrame === 'undefined') return () => clearTimeout(timer)
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer)
    timer = setTimeout(action)
  })
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}
