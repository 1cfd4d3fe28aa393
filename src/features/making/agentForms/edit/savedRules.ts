import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { DisplayRule } from '@/shared/displayRules'
import { hasArrived, joinLists } from '@/shared/formChanges'
import { type AgentForm, addRules } from '../agentForm'
import { fetchAllDisplayRules, isCompleteRule, saveDisplayRules } from '../api'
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
  /** As nobody has touched them. */
  let untouched = read()
  /** The service's list from which the form's was made, if it ever came. */
  let base: readonly DisplayRule[] | undefined
  /** As they went out, until the service has answered. */
  let unheard: readonly DisplayRule[] | undefined

  /** Those that came with a command before the first ones did go behind them. Later ones may come from another device. */
  async function takeNews() {
    const latest = await fetchAllDisplayRules(agentId)
    if (unheard && hasArrived(unheard, latest)) base = unheard
    const isUntouched = read() === untouched
    untouched = latest
    if (isUntouched) form.patch({ displayRules: latest })
    else form.patch({ displayRules: base ? joinLists(base, read(), latest) : addRules(latest, read()) })
    base = latest
  }

  async function load() {
    state.set({ phase: 'loading', errorText: '' })
    try {
      await takeNews()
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
      return list === untouched ? undefined : { list, base }
    },
    /** Answers what takes them away again. */
    async restore(unsaved: UnsavedList<DisplayRule>): Promise<() => void> {
      await merge().catch(() => {})
      const before = { base, rules: read() }
      const displayRules =
        base && unsaved.base ? joinLists(unsaved.base, unsaved.list, base) : addRules(before.rules, unsaved.list)
      base ??= unsaved.base
      form.patch({ displayRules })
      return () => {
        if (read() !== displayRules) return
        base = before.base
        form.patch({ displayRules: before.rules })
      }
    },
    /** Those that came with a command would be written alone without the others. */
    async save() {
      if (read() === untouched) return
      await (state.get().phase === 'loaded' ? takeNews() : merge())
      const rules = read()
      if (rules === untouched) return
      unheard = rules.filter(isCompleteRule)
      await saveDisplayRules(agentId, rules)
      unheard = undefined
      untouched = rules
      base = rules
    },
  }
}

export type SavedRules = ReturnType<typeof createSavedRules>
