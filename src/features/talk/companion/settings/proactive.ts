import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { tellFailure } from '@/ui/feedback'
import { saveProactiveSetting } from './api'
import type { ProactiveSetting } from './proactiveSetting'

export interface ProactiveState {
  readonly setting: ProactiveSetting
  readonly saving: boolean
  readonly errorText?: string
}

export interface ProactiveHolder {
  readonly state: Watchable<ProactiveState>
  /** The sheet is gone: a failure is told over the page from now on. */
  close(): void
  /** Asks first: from then on messages cost energy that nobody is asked for each time. */
  setEnabled(enabled: boolean): Promise<void>
  selectFrequency(code: string): Promise<void>
}

export interface ProactiveInput {
  agentId: string
  setting: ProactiveSetting
  /** Also called when the sheet is long closed. */
  onSaved: (setting: ProactiveSetting) => void
  confirmOn: (setting: ProactiveSetting) => Promise<boolean>
}

const SAVE_FAILED = '保存失败，请稍后再试'

export function createProactive({ agentId, setting, onSaved, confirmOn }: ProactiveInput): ProactiveHolder {
  const state = stateHolder<ProactiveState>({ setting, saving: false })
  let isClosed = false

  async function save(frequencyCode: string, enabled: boolean) {
    if (state.get().saving) return
    state.patch({ saving: true, errorText: undefined })
    try {
      const saved = await saveProactiveSetting(agentId, enabled, frequencyCode)
      state.patch({ setting: saved })
      onSaved(saved)
    } catch (error) {
      if (isClosed) tellFailure(error, SAVE_FAILED)
      state.patch({ errorText: apiErrorTextOr(error, SAVE_FAILED) })
    }
    state.patch({ saving: false })
  }

  return {
    state,
    close() {
      isClosed = true
    },
    async setEnabled(enabled) {
      const { saving, setting: known } = state.get()
      if (saving || (enabled && !(await confirmOn(known)))) return
      await save(state.get().setting.frequencyCode, enabled)
    },
    async selectFrequency(code) {
      const { enabled, frequencyCode } = state.get().setting
      if (enabled && code !== frequencyCode) await save(code, true)
    },
  }
}
