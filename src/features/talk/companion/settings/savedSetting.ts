import { stateHolder, type Watchable } from '@/core/holders'
import { tellFailure } from '@/ui/feedback'

export interface SavedSettingState<S, Part> {
  readonly setting: S
  /** What is being saved: nothing else can be changed meanwhile. */
  readonly saving?: Part
  readonly errorText?: string
}

const SAVE_FAILED = '保存失败，请稍后再试'

/** What a sheet sets, saved with each change. `onSaved` is also called when the sheet is long closed. */
export function createSavedSetting<S, Part>(setting: S, onSaved: (setting: S) => void) {
  const state = stateHolder<SavedSettingState<S, Part>>({ setting })
  let isClosed = false
  return {
    state: state as Watchable<SavedSettingState<S, Part>>,
    refuse: (errorText: string) => state.patch({ errorText }),
    /** The sheet is gone: a failure is told over the page from now on. */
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
