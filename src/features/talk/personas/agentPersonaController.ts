import { apiErrorTextOr } from '@/core/api'
import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { joinChanges } from '@/shared/formChanges'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast, tellFailure } from '@/ui/feedback'
import {
  type AgentPersona,
  type AgentPersonaDraft,
  agentPersonaDrafts,
  FIRST_AGENT_PERSONA,
  hasSameWords,
  type PersonaSource,
  trimAgentPersona,
} from './agentPersona'
import { fetchAgentPersona, saveAgentPersona } from './api'
import type { PersonaSex } from './persona'

const firstState = {
  /** Undefined until it is loaded. */
  persona: undefined as AgentPersona | undefined,
  loading: false,
  /** The persona or its source is being saved. Only one request at a time. */
  saving: false,
  /** The last request, if it failed. The text is kept, and the user can try again. */
  failed: undefined as 'load' | 'save' | undefined,
  errorText: '',
  /** The last request has ended, but part of the typed text isn't saved. It is kept here even if the page is closed. */
  isUnsent: false,
}

const showError = (text: string) => showToast(text, { place: 'centre', color: '#c62828' })

/** The user's persona for one agent. Typed text is kept until it is saved, even if the page is closed. */
export function createAgentPersonaController(agentId: string) {
  const state = stateHolder(firstState)
  const current = () => state.get().persona ?? FIRST_AGENT_PERSONA

  /** The persona as the service has it, as far as it is known. */
  let stored = FIRST_AGENT_PERSONA

  const restored = createRestoredWork()

  function keepDraft() {
    const { source: _source, ...words } = current()
    agentPersonaDrafts.set(agentId, hasSameWords(words, stored) ? undefined : { ...words, base: stored })
  }
  function edit(change: Partial<AgentPersona>) {
    state.patch({ persona: { ...current(), ...change } })
    keepDraft()
  }

  /** Unsaved text has priority over the loaded persona. Only the user can discard it. */
  function withDraft(persona: AgentPersona): AgentPersona {
    const draft = agentPersonaDrafts.get(agentId)
    if (!draft) return persona
    const { base = persona, ...words } = draft
    const joined = { ...joinChanges<AgentPersonaDraft>(base, words, persona), source: persona.source }
    if (hasSameWords(joined, persona)) return persona
    restored.offer(() => edit({ ...stored, source: current().source }))
    return joined
  }

  async function reload() {
    if (state.get().loading || state.get().saving) return
    const before = stored
    state.patch({ loading: true })
    try {
      const [persona] = await Promise.all([fetchAgentPersona(agentId), agentPersonaDrafts.ready()])
      // a persona that was saved meanwhile is newer
      if (stored === before && !state.get().saving) {
        stored = persona
        state.patch({ persona: withDraft(persona) })
        keepDraft()
      }
      state.patch({ loading: false, failed: undefined })
    } catch (error) {
      state.patch({ loading: false, failed: 'load', errorText: apiErrorTextOr(error, '请检查网络后重试') })
    }
  }

  /** The service saves all fields at once, so those that weren't changed here are loaded again first. */
  async function send(persona: AgentPersona): Promise<void> {
    state.patch({ saving: true, persona })
    restored.close()
    try {
      const joined = joinChanges(stored, persona, await fetchAgentPersona(agentId))
      await saveAgentPersona(agentId, joined)
      stored = joined
      state.patch({ failed: undefined, persona: joinChanges(persona, current(), joined) })
    } finally {
      state.patch({ saving: false, isUnsent: !hasSameWords(current(), stored) })
      keepDraft()
    }
  }

  /** Returns whether all of the typed text is saved. */
  async function save(): Promise<boolean> {
    if (state.get().saving) return false
    try {
      await send(trimAgentPersona(current()))
      showToast('好友设定已保存', { place: 'centre' })
      return !state.get().isUnsent
    } catch (error) {
      state.patch({ failed: 'save' })
      tellFailure(error, '请稍后重试', (text) => showError(`保存失败：${text}`))
      return false
    }
  }

  return {
    state,
    restored,
    reload,
    save,

    /**
     * Call this when a page opens. It loads the persona again, unless there is text that the service doesn't have yet.
     */
    open() {
      const { saving, isUnsent } = state.get()
      if (saving || isUnsent) return
      state.reset()
      restored.close()
      void reload()
    },

    changeName: (name: string) => edit({ name }),
    changeBackground: (background: string) => edit({ background }),
    /** An empty sex means that the one of the user's current persona applies. */
    changeSex: (sex: PersonaSex) => edit({ sex, sexOverridden: sex !== '' }),

    async switchSource(source: PersonaSource) {
      const before = current().source
      if (state.get().saving || before === source) return
      try {
        await send({ ...current(), source })
        const text = source === 'model' ? '已使用当前智能体专属人设' : '已使用全局选择的人设'
        showToast(text, { place: 'centre' })
      } catch (error) {
        edit({ source: before })
        tellFailure(error, '', () => showError('切换失败，请稍后重试'))
      }
    },
  }
}

export type AgentPersonaController = ReturnType<typeof createAgentPersonaController>

export const agentPersonas = perUser(() => holderFamily(createAgentPersonaController))
