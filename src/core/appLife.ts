import type { Page } from './router'

export type AppState = 'resumed' | 'inactive' | 'paused' | 'hidden' | 'detached'

type Listener = (state: AppState) => void

const listeners = new Set<Listener>()
let current: AppState = 'resumed'

/** Tells every change of the app's life. Called from here and, where the app has a host, by the host. */
export function tellAppState(state: AppState) {
  if (state === current) return
  current = state
  for (const listener of [...listeners]) {
    try {
      listener(state)
    } catch (error) {
      console.error(error)
    }
  }
}

export const isAppResumed = (): boolean => current === 'resumed'

/** Hears of every change until the answered function is called. */
export function onAppLifecycle(listener: Listener): () => void {
  // A wrapper of its own for each call: the same function may be given twice.
  const own: Listener = (state) => listener(state)
  listeners.add(own)
  return () => listeners.delete(own)
}

// The window's focus says nothing here: a tap into an embedded frame takes it away while the app is in use.
if (typeof document !== 'undefined') {
  const readVisibility = () => {
    if (document.visibilityState === 'visible') return tellAppState('resumed')
    tellAppState('hidden')
    tellAppState('paused')
  }
  document.addEventListener('visibilitychange', readVisibility)
  window.addEventListener('pageshow', readVisibility)
  window.addEventListener('pagehide', () => tellAppState('detached'))
  // a tab may be opened behind the one in use
  readVisibility()
}

export interface PollerOptions {
  readonly every: number
  /** false: one tick for each start. */
  readonly repeat?: boolean
  /** A tick is left out while this says no. */
  readonly when?: () => boolean
  readonly tick: () => unknown
  /** Rests while the app is not in front, and ticks at once when it returns. */
  readonly followApp?: boolean
}

export interface Poller {
  /** Starting twice is one timer; the first tick comes after `every`. */
  start(): void
  stop(): void
  readonly isRunning: boolean
}

/** Repeats something until it is stopped or its page is closed. No tick begins while one still runs. */
export function poller(page: Pick<Page, 'onClose'> | undefined, options: PollerOptions): Poller {
  const { every, repeat = true, when, tick, followApp = false } = options
  let isStarted = false
  let isClosed = false
  let isTicking = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let unfollow: (() => void) | undefined

  const rest = () => {
    clearTimeout(timer)
    timer = undefined
  }
  const wait = () => {
    rest()
    if (isStarted && (!followApp || isAppResumed())) timer = setTimeout(run, every)
  }
  async function run() {
    timer = undefined
    if (!repeat) stop()
    else wait()
    if (isTicking || when?.() === false) return
    isTicking = true
    try {
      await tick()
    } catch (error) {
      console.error(error)
    } finally {
      isTicking = false
    }
  }
  function stop() {
    isStarted = false
    unfollow?.()
    unfollow = undefined
    rest()
  }

  page?.onClose(() => {
    isClosed = true
    stop()
  })
  return {
    start() {
      if (isStarted || isClosed) return
      isStarted = true
      if (followApp)
        unfollow = onAppLifecycle((state) => {
          rest()
          if (state === 'resumed') void run()
        })
      wait()
    },
    stop,
    get isRunning() {
      return isStarted
    },
  }
}
