import { prefersReducedMotion } from '../motion'

/** The longest step that is reported, so that a picture doesn't jump after the app was hidden. */
const LONGEST_STEP = 100

/**
 * Calls `tick` before every frame with the milliseconds since the last one, until it returns false or the returned
 * function is called. Browsers don't draw frames while the app is hidden.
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

export interface Playing {
  /** Resolves at the end, or when it is stopped. */
  readonly finished: Promise<void>
  stop(): void
}

/**
 * Reports the progress of an animation with this length, from 0 to 1, before every frame. With reduced motion it ends
 * at once.
 */
export function playFor(duration: number, report: (progress: number) => void): Playing {
  let stop = () => {}
  const finished = new Promise<void>((finish) => {
    if (prefersReducedMotion()) {
      report(1)
      return finish()
    }
    let passed = 0
    const stopClock = startClock((step) => {
      passed = Math.min(passed + step, duration)
      report(passed / duration)
      if (passed === duration) finish()
      return passed < duration
    })
    stop = () => {
      stopClock()
      finish()
    }
  })
  return { finished, stop: () => stop() }
}
