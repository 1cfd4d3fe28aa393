import { stateHolder, type Watchable } from '@/core/holders'

export interface Busy {
  readonly state: Watchable<boolean>
  /** After whatever runs already: what somebody has chosen is never passed over. */
  run<T>(action: () => Promise<T>): Promise<T>
}

/** What pays or changes the cart runs one at a time; the page shows it, and holds its tabs meanwhile. */
export function createBusy(): Busy {
  const state = stateHolder(false)
  const change = () =>
    new Promise<void>((resolve) => {
      const stop = state.watch(() => {
        stop()
        resolve()
      })
    })
  return {
    state,
    async run(action) {
      while (state.get()) await change()
      state.set(true)
      try {
        return await action()
      } finally {
        state.set(false)
      }
    },
  }
}

/** For sheets that come after a look at the service: a second tap meanwhile does nothing. */
export function createGate() {
  let isOpen = true
  return async <T>(action: () => Promise<T>): Promise<T | undefined> => {
    if (!isOpen) return undefined
    isOpen = false
    try {
      return await action()
    } finally {
      isOpen = true
    }
  }
}
