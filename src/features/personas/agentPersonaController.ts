import { apiErrorTextOr } from '@/core/api'
import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { showToast, tellFailure } from '@/ui/feedback'
import { type AgentPersona, FIRST_AGENT_PERSONA, type PersonaSource, trimAgentPersona } from './agentPersona'
import { fetchAgentPersona, saveAgentPersona } from './api'
import type { PersonaSex } from './persona'

const firstState = {
  /** None until it has come once. */
  persona: undefined as AgentPersona | undefined,
  loading: false,
  /** A save or a change of the source runs: one at a time. */
  saving: false,
  /** What didn't work last; the text is kept and can be tried again. */
  failed: undefined as 'load' | 'save' | undefined,
  errorText: '',
}

const showError = (text: string) => showToast(text, { place: 'centre', color: '#c62828' })

/** Who the user is to one agent: what is typed stays until it is stored, also when the page is closed meanwhile. */
export function createAgentPersonaController(modelId: string) {
  const state = stateHolder(firstState)
  const current = () => state.get().persona ?? FIRST_AGENT_PERSONA

  const edit = (change: Partial<AgentPersona>) => state.patch({ persona: { ...current(), ...change } })

  async function reload() {
    if (state.get().loading || state.get().saving) return
    const before = state.get().persona
    state.patch({ loading: true })
    try {
      const persona = await fetchAgentPersona(modelId)
      // Whoever typed meanwhile meant the text that was there.
      const isUntouched = state.get().persona === before
      state.patch({ loading: false, failed: undefined, ...(isUntouched && { persona }) })
    } catch (error) {
      state.patch({ loading: false, failed: 'load', errorText: apiErrorTextOr(error, '请检查网络后重试') })
    }
  }

  /** True when it is stored. */
  async function save(): Promise<boolean> {
    if (state.get().saving) return false
    const persona = trimAgentPersona(current())
    state.patch({ saving: true, persona })
    try {
      await saveAgentPersona(modelId, persona)
      state.patch({ saving: false, failed: undefined })
      showToast('好友设定已保存', { place: 'centre' })
      return true
    } catch (error) {
      state.patch({ saving: false, failed: 'save' })
      tellFailure(error, '请稍后重试', (text) => showError(`保存失败：${text}`))
      return false
    }
  }

  return {
    state,
    reload,
    save,

    /** A page shows it: what is stored counts, unless something waits here that the service doesn't have yet. */
    open() {
      const { saving, failed } = state.get()
      if (saving || failed === 'save') return
      state.reset()
      void reload()
    },

    changeName: (name: string) => edit({ name }),
    changeBackground: (background: string) => edit({ background }),
    /** Without a sex it follows the current persona of all. */
    changeSex: (sex: PersonaSex) => edit({ sex, sexOverridden: sex !== '' }),

    async switchSource(source: PersonaSource) {
      const before = current().source
      if (state.get().saving || before === source) return
      edit({ source })
      state.patch({ saving: true })
      try {
        await saveAgentPersona(modelId, current())
        // all that was typed went with it
        state.patch({ failed: undefined })
        const text = source === 'model' ? '已使用当前智能体专属人设' : '已使用全局选择的人设'
        showToast(text, { place: 'centre' })
      } catch (error) {
        edit({ source: before })
        tellFailure(error, '', () => showError('切换失败，请稍后重试'))
      } finally {
        state.patch({ saving: false })
      }
    },
  }
}

export type AgentPersonaController = ReturnType<typeof createAgentPersonaController>

/** The signed-in user's, by agent. */
export const agentPersonas = perUser(() => holderFamily(createAgentPersonaController))
