import { stateHolder, type Watchable } from '@/core/holders'

export interface Busy {
  readonly state: Watchable<boolean>
  /** Runs an action after the earlier ones have ended, so that nothing the user has chosen gets lost. */
  run<T>(action: () => Promise<T>): Promise<T>
}

/** Runs payments and changes of the cart one at a time. Meanwhile the page shows a progress line and keeps its tab. */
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

/** Ignores calls while an earlier one is running, so that a second tap doesn't open a second sheet. */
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
