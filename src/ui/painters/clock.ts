/** A frame that comes late, after the app was hidden, counts as one slow frame: a picture never jumps. */
const LONGEST_STEP = 100

/**
 * Calls `tick` before every frame with the milliseconds since the last one, until it answers false or the returned
 * function is called. The browser itself gives no frames while the app is hidden.
 */
export function startClock(tick: (step: number) => boolean): () => void {
  let last: number | undefined
  let frame = requestAnimationFrame(function next(now) {
    const step = Math.min(now - (last ?? now), LONGEST_STEP)
    last = now
    if (tick(step)) frame = requestAnimationFrame(next)
  })
  return () => cancelAnimationFrame(frame)
}
