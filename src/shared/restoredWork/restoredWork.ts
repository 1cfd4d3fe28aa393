import { stateHolder, type Watchable } from '@/core/holders'

/** Words of an earlier visit that stand in a form again, until their author says what becomes of them or saves. */
export function createRestoredWork(undo?: () => void) {
  const state = stateHolder(undo && { undo })
  const close = () => state.set(undefined)
  return {
    state: state as Watchable<unknown>,
    /** `undo` takes them out of the form again. */
    offer: (undo: () => void) => state.set({ undo }),
    /** They stay. Also called when a save begins: what was there before is the older text from then on. */
    close,
    undo() {
      const offered = state.get()
      close()
      offered?.undo()
    },
  }
}

export type RestoredWork = ReturnType<typeof createRestoredWork>
