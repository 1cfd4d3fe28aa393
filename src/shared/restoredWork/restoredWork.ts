import { stateHolder, type Watchable } from '@/core/holders'

interface Offered {
  readonly undo: () => void
  /** It hides something that was saved elsewhere since. */
  readonly replacesNews?: boolean
}

/** Content of an earlier visit that was put back into a form, until the user keeps, discards or saves it. */
export function createRestoredWork(undo?: () => void) {
  const state = stateHolder<Offered | undefined>(undo && { undo })
  const close = () => state.set(undefined)
  return {
    state: state as Watchable<Offered | undefined>,
    /** `undo` removes the content from the form. */
    offer: (undo: () => void, replacesNews = false) => state.set({ undo, replacesNews }),
    /** The content stays. Call this also when saving begins, because after that it can't be undone. */
    close,
    undo() {
      const offered = state.get()
      close()
      offered?.undo()
    },
  }
}

export type RestoredWork = ReturnType<typeof createRestoredWork>
