import type { DisplayRule } from '@/shared/displayRules'
import { type AgentForm, addRules } from '../agentForm'
import { fetchAllDisplayRules, isBegunRule, isCompleteRule, saveDisplayRules } from '../api'
import { createSavedList } from './savedList'

/** The display rules of an existing agent. They are only loaded when the user opens or changes them. */
export const createSavedRules = (agentId: string, form: AgentForm) =>
  createSavedList<DisplayRule>({
    wordsOf: (rule) => rule,
    isBegun: isBegunRule,
    isComplete: isCompleteRule,
    unite: addRules,
    read: () => form.draft.get().displayRules,
    write: (displayRules) => form.patch({ displayRules }),
    fetch: () => fetchAllDisplayRules(agentId),
    send: (rules) => saveDisplayRules(agentId, rules),
  })

export type SavedRules = ReturnType<typeof createSavedRules>
