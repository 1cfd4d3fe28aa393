import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { DisplayRule } from '@/shared/displayRules'
import { type AgentForm, addRules } from '../agentForm'
import { fetchAllDisplayRules, saveDisplayRules } from '../api'
import type { UnsavedList } from './unsavedList'

export interface SavedRulesState {
  readonly phase: 'waiting' | 'loading' | 'loaded' | 'failed'
  readonly errorText: string
}

/** The display rules that an agent has already. They are only fetched when somebody looks at them or adds to them. */
export function createSavedRules(agentId: string, form: AgentForm) {
  const state = stateHolder<SavedRulesState>({ phase: 'waiting', errorText: '' })
  const read = () => form.draft.get().displayRules
  let running: Promise<void> | undefined
  /** As the service has them, or as nobody has touched them. */
  let known = read()
  /** The form's list takes the place of the service's, although that has not come. */
  let isWhole = false

  async function load() {
    state.set({ phase: 'loading', errorText: '' })
    try {
      const rules = await fetchAllDisplayRules(agentId)
      const typed = read()
      const isUntouched = typed === known
      known = rules
      if (!isWhole) form.patch({ displayRules: isUntouched ? rules : addRules(rules, typed) })
      state.set({ phase: 'loaded', errorText: '' })
    } catch (error) {
      state.set({ phase: 'failed', errorText: apiErrorTextOr(error, '请稍后重试') })
      throw error
    } finally {
      running = undefined
    }
  }
  /** Puts the agent's rules in front of those of the form, once. Fails when the service doesn't tell them. */
  const merge = async () => {
    if (state.get().phase === 'loaded') return
    running ??= load()
    return running
  }

  return {
    state: state as Watchable<SavedRulesState>,
    merge,
    readUnsaved(): UnsavedList<DisplayRule> | undefined {
      const list = read()
      return list === known ? undefined : { list, isWhole: isWhole || state.get().phase === 'loaded' }
    },
    /** Answers what takes them away again. */
    async restore(unsaved: UnsavedList<DisplayRule>): Promise<() => void> {
      await merge().catch(() => {})
      const displayRules = unsaved.isWhole ? unsaved.list : addRules(read(), unsaved.list)
      isWhole = unsaved.isWhole
      form.patch({ displayRules })
      return () => {
        if (read() !== displayRules) return
        isWhole = false
        form.patch({ displayRules: known })
      }
    },
    /** Those that came with a command would be written alone without the others. */
    async save() {
      if (read() === known) return
      await merge()
      const rules = read()
      if (rules === known) return
      await saveDisplayRules(agentId, rules)
      known = rules
    },
  }
}

export type SavedRules = ReturnType<typeof createSavedRules>
