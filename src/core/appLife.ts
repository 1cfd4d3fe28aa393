import type { Page } from './router'

export type AppState = 'resumed' | 'inactive' | 'paused' | 'hidden' | 'detached'

type Listener = (state: AppState) => void

const listeners = new Set<Listener>()
let current: AppState = 'resumed'

/** Reports that the app was hidden, shown or closed. Called from this file and, inside the Android app, by the host. */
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

/** Calls the listener on every change. Returns a function that removes it. */
export function onAppLifecycle(listener: Listener): () => void {
  // Wrapped, so that the same function can be added twice and removed separately.
  const own: Listener = (state) => listener(state)
  listeners.add(own)
  return () => listeners.delete(own)
}

// Not by the window's focus: a tap into an embedded frame takes it away while the app is in use.
if (typeof document !== 'undefined') {
  const readVisibility = () => {
    if (document.visibilityState === 'visible') return tellAppState('resumed')
    tellAppState('hidden')
    tellAppState('paused')
  }
  document.addEventListener('visibilitychange', readVisibility)
  window.addEventListener('pageshow', readVisibility)
  window.addEventListener('pagehide', () => tellAppState('detached'))
  // the tab may have been opened in the background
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
  /** Starting twice has no effect. The first tick comes after `every`. */
  start(): void
  stop(): void
  readonly isRunning: boolean
}

/** Calls `tick` again and again until it is stopped or the page is closed. Ticks never overlap. */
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
