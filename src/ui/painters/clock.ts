import { prefersReducedMotion } from '../motion'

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

export interface Playing {
  /** Settles at the end, or when it is stopped. */
  readonly finished: Promise<void>
  stop(): void
}

/** Reports how far a run of this length is, from 0 to 1, frame by frame. With reduced motion it takes no time. */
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
