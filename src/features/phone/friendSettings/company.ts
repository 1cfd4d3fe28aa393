/*
 * Holds the settings for what the agent does by itself and saves changes to them. Each setting
 * loads on its own, and `saving` tells the rows which one is being saved. A change first passes
 * its checks and, where needed, a question to the user; then `save` sends it and the service's
 * answer replaces the held value. A failed save is shown as a toast and leaves the old value in
 * place.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { fetchCompanionSetting, saveCompanionSetting } from '@/features/talk/companion'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchProactive, saveProactive } from './api'

interface CompanyQuestions {
  /** Messages that the agent sends by itself cost energy, and the user isn't asked each time. */
  confirmOn(energyPerMessage: number): Promise<boolean>
  chooseFrequency(code: string, energyPerMessage: number): Promise<string | undefined>
}

/** What the agent does by itself. After a change, the switches show the service's answer. */
export function createCompany(agentId: string, ask: CompanyQuestions) {
  const proactive = asyncHolder(() => fetchProactive(agentId))
  const companion = asyncHolder(() => fetchCompanionSetting(agentId, 'SIM'))
  const saving = stateHolder<{ readonly proactive?: boolean; readonly companion?: boolean }>({})

  async function save(what: 'proactive' | 'companion', send: () => Promise<void>, failure: string) {
    // Needed in addition to the checks of the callers, because those are made before a question to
    // the user, and another save may have started while it was open.
    if (saving.get()[what]) return
    saving.patch({ [what]: true })
    try {
      await send()
    } catch (error) {
      // The error ends here, so the returned promise resolves after a failure too, and callers
      // can't tell from it whether the change was saved.
      tellFailure(error, failure, showToast)
    } finally {
      // Also runs after a failure, or the row would stay busy and refuse further changes.
      saving.patch({ [what]: false })
    }
  }

  /** Without `code`, the frequency stays as it is, even if it was changed in another tab. */
  const setProactive = (enabled: boolean, code?: string) =>
    save(
      'proactive',
      async () => {
        // The service takes both values at once. When only the switch changes, the frequency is
        // fetched anew, since sending the held one could undo a change made elsewhere. If this
        // fetch fails, nothing is saved.
        const frequency = code ?? (await fetchProactive(agentId)).frequencyCode
        proactive.set(await saveProactive(agentId, enabled, frequency))
        showToast(enabled ? '主动消息设置已保存' : '主动消息已关闭')
      },
      '主动消息设置保存失败',
    )

  return {
    proactive,
    companion,
    saving: saving as Watchable<{ readonly proactive?: boolean; readonly companion?: boolean }>,

    async switchProactive(enabled: boolean): Promise<void> {
      const setting = proactive.state.get().value
      if (!setting || saving.get().proactive) return
      // Only switching on needs consent, as that is what will cost energy; switching off goes
      // ahead at once.
      if (enabled && !(await ask.confirmOn(setting.energyPerMessage))) return
      await setProactive(enabled)
    },

    async changeFrequency(): Promise<void> {
      const setting = proactive.state.get().value
      // A frequency can be chosen only while the messages are on, which is why `true` can be
      // passed on below.
      if (!setting?.enabled || saving.get().proactive) return
      const code = await ask.chooseFrequency(setting.frequencyCode, setting.energyPerMessage)
      // Closing the sheet or picking the current frequency again sends nothing.
      if (code && code !== setting.frequencyCode) await setProactive(true, code)
    },

    switchTime: (knowsTime: boolean): Promise<void> =>
      save(
        'companion',
        async () => companion.set(await saveCompanionSetting(agentId, 'SIM', { real_time: knowsTime })),
        '保存失败，请稍后再试',
      ),
  }
}

export type Company = ReturnType<typeof createCompany>
