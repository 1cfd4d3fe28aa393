import { stateHolder, type Watchable } from '@/core/holders'
import { tellFailure } from '@/ui/feedback'

export interface SavedSettingState<S, Part> {
  readonly setting: S
  /** The part that is being saved. Nothing else can be changed meanwhile. */
  readonly saving?: Part
  readonly errorText?: string
}

const SAVE_FAILED = '保存失败，请稍后再试'

/** A setting that is saved with each change. `onSaved` is also called after the sheet was closed. */
export function createSavedSetting<S, Part>(setting: S, onSaved: (setting: S) => void) {
  const state = stateHolder<SavedSettingState<S, Part>>({ setting })
  let isClosed = false
  return {
    state: state as Watchable<SavedSettingState<S, Part>>,
    refuse: (errorText: string) => state.patch({ errorText }),
    /** Call this when the sheet is closed. Failures are then shown on the page. */
    close() {
      isClosed = true
    },
    async save(part: Part, send: () => Promise<S>): Promise<void> {
      if (state.get().saving) return
      state.patch({ saving: part, errorText: undefined })
      try {
        const saved = await send()
        state.patch({ setting: saved })
        onSaved(saved)
      } catch (error) {
        tellFailure(error, SAVE_FAILED, isClosed ? undefined : (errorText) => state.patch({ errorText }))
      }
      state.patch({ saving: undefined })
    },
  }
}
