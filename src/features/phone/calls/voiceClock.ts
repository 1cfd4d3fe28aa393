import { stateHolder, type Watchable } from '@/core/holders'

export interface CallTime {
  /** Seconds. */
  readonly elapsed: number
  /** Undefined until the service has sent it. */
  readonly remaining: number | undefined
}

/**
 * Measures how long the user has talked. It compares times instead of counting ticks, because the phone may sleep in
 * between.
 */
export function createVoiceClock(onUsedUp: () => void) {
  const state = stateHolder<CallTime>({ elapsed: 0, remaining: undefined })
  /** Milliseconds that were measured before `runsSince`. */
  let talked = 0
  let runsSince: number | undefined
  /** The remaining time that the service has sent, and the measured time at that moment. */
  let known: { seconds: number; at: number } | undefined
  let timer: ReturnType<typeof setInterval> | undefined

  const measure = () => talked + (runsSince === undefined ? 0 : Date.now() - runsSince)
  function read() {
    const now = measure()
    const remaining = known && Math.max(0, known.seconds - Math.floor((now - known.at) / 1000))
    state.set({ elapsed: Math.floor(now / 1000), remaining })
  }
  function rest() {
    clearInterval(timer)
    talked = measure()
    runsSince = undefined
    read()
  }
  function tick() {
    read()
    if (state.get().remaining) return
    rest()
    onUsedUp()
  }
  return {
    state: state as Watchable<CallTime>,
    set(seconds: number | undefined) {
      if (seconds === undefined) return
      known = { seconds, at: measure() }
      read()
    },
    run() {
      if (runsSince !== undefined) return
      runsSince = Date.now()
      timer = setInterval(tick, 1000)
      read()
    },
    /** Stops the clock until the next `run`. */
    rest,
  }
}
