/** A hidden tab draws no frames: then the action runs after this time. */
const LONGEST_FRAME_MS = 500

/**
 * Runs an action after the next frame has been painted. Returns a function that cancels it. A plain `setTimeout` could
 * fire before the frame on a slow phone and delay it. Outside a browser there are no frames to wait for.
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
