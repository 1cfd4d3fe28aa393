import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type AgentForm, mergeRules } from '../agentForm'
import { fetchAllDisplayRules } from '../api'

export interface SavedRulesState {
  readonly phase: 'waiting' | 'loading' | 'loaded' | 'failed'
  readonly errorText: string
}

export interface SavedRules {
  readonly state: Watchable<SavedRulesState>
  /** Puts the agent's rules in front of those of the form, once. Fails when the service doesn't tell them. */
  merge(): Promise<void>
  /** Whether the form has what came of that, and nothing was done to it since. */
  isUntouched(): boolean
}

/** The display rules that an agent has already. They are only fetched when somebody looks at them or adds to them. */
export function createSavedRules(agentId: string, form: AgentForm): SavedRules {
  const state = stateHolder<SavedRulesState>({ phase: 'waiting', errorText: '' })
  let running: Promise<void> | undefined
  let merged = form.draft.get().displayRules
  async function load() {
    state.set({ phase: 'loading', errorText: '' })
    try {
      const rules = await fetchAllDisplayRules(agentId)
      const typed = form.draft.get().displayRules
      const all = mergeRules(rules, typed)
      if (typed === merged) merged = all
      form.patch({ displayRules: all })
      state.set({ phase: 'loaded', errorText: '' })
    } catch (error) {
      state.set({ phase: 'failed', errorText: apiErrorTextOr(error, '请稍后重试') })
      throw error
    } finally {
      running = undefined
    }
  }
  return {
    state,
    isUntouched: () => form.draft.get().displayRules === merged,
    merge: async () => {
      if (state.get().phase === 'loaded') return
      running ??= load()
      return running
    },
  }
}
