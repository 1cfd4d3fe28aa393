import { stateHolder, type Watchable } from '@/core/holders'

export interface CallTime {
  readonly hasBegun: boolean
  /** Seconds. */
  readonly elapsed: number
  readonly remaining: number
}

/** Counts by the hour and not by its ticks, as the phone may sleep in between. */
export function createVoiceClock(onUsedUp: () => void) {
  const state = stateHolder<CallTime>({ hasBegun: false, elapsed: 0, remaining: 0 })
  let startedAt: number | undefined
  let known = { seconds: 0, at: 0 }
  let timer: ReturnType<typeof setInterval> | undefined

  const read = () => {
    const now = Date.now()
    const elapsed = startedAt === undefined ? 0 : Math.floor((now - startedAt) / 1000)
    const used = startedAt === undefined ? 0 : Math.floor((now - known.at) / 1000)
    state.set({ hasBegun: startedAt !== undefined, elapsed, remaining: Math.max(0, known.seconds - used) })
  }
  const stop = () => clearInterval(timer)
  function tick() {
    read()
    if (state.get().remaining > 0) return
    stop()
    onUsedUp()
  }
  function set(seconds: number | undefined) {
    if (seconds === undefined) return
    known = { seconds, at: Date.now() }
    read()
  }
  return {
    state: state as Watchable<CallTime>,
    set,
    /** With the first word that the service is listening. */
    start(seconds: number | undefined) {
      if (startedAt === undefined) {
        startedAt = Date.now()
        known = { ...known, at: startedAt }
        timer = setInterval(tick, 1000)
        read()
      }
      set(seconds)
    },
    stop,
  }
}
