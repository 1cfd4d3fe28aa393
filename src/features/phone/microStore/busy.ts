import { stateHolder, type Watchable } from '@/core/holders'

export interface Busy {
  readonly state: Watchable<boolean>
  /** Answers nothing, and does nothing, while another one runs. */
  run<T>(action: () => Promise<T>): Promise<T | undefined>
}

/** What pays or changes the cart runs one at a time; the page shows it, and holds its tabs meanwhile. */
export function createBusy(): Busy {
  const state = stateHolder(false)
  return {
    state,
    async run(action) {
      if (state.get()) return undefined
      state.set(true)
      try {
        return await action()
      } finally {
        state.set(false)
      }
    },
  }
}
