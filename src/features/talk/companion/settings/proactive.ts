import { fetchProactiveSetting, saveProactiveSetting } from './api'
import type { ProactiveSetting } from './proactiveSetting'
import { createSavedSetting } from './savedSetting'

export interface ProactiveInput {
  agentId: string
  setting: ProactiveSetting
  onSaved: (setting: ProactiveSetting) => void
  confirmOn: (setting: ProactiveSetting) => Promise<boolean>
}

export function createProactive({ agentId, setting, onSaved, confirmOn }: ProactiveInput) {
  const { state, save, close } = createSavedSetting<ProactiveSetting, true>(setting, onSaved)
  /** Without `code`, the frequency stays as it is, even if it was changed in another tab. */
  const change = (enabled: boolean, code?: string) =>
    save(true, async () => {
      const frequency = code ?? (await fetchProactiveSetting(agentId)).frequencyCode
      return saveProactiveSetting(agentId, enabled, frequency)
    })
  return {
    state,
    close,
    /** Asks the user first, because each message of the agent will then cost energy. */
    async setEnabled(enabled: boolean): Promise<void> {
      const { saving, setting: known } = state.get()
      if (saving || (enabled && !(await confirmOn(known)))) return
      await change(enabled)
    },
    async selectFrequency(code: string): Promise<void> {
      const { enabled, frequencyCode } = state.get().setting
      if (enabled && code !== frequencyCode) await change(true, code)
    },
  }
}
