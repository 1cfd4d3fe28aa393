import { stateHolder, type Watchable } from '@/core/holders'

export interface Busy {
  readonly state: Watchable<boolean>
  /** Answers nothing, and does nothing, while another one runs. */
  run<T>(action: () => Promise<T>): Promise<T | undefined>
  /** The same for what must not be passed over: it waits for the others. */
  runNext<T>(action: () => Promise<T>): Promise<T | undefined>
}

/** What pays or changes the cart runs one at a time; the page shows it, and holds its tabs meanwhile. */
export function createBusy(): Busy {
  const state = stateHolder(false)
  async function run<T>(action: () => Promise<T>): Promise<T | undefined> {
    if (state.get()) return undefined
    state.set(true)
    try {
      return await action()
    } finally {
      state.set(false)
    }
  }
  const change = () =>
    new Promise<void>((resolve) => {
      const stop = state.watch(() => {
        stop()
        resolve()
      })
    })
  return {
    state,
    run,
    async runNext(action) {
      while (state.get()) await change()
      return run(action)
    },
  }
}
