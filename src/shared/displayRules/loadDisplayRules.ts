import { apiGet } from '@/core/api'
import { parseDisplayRules } from './displayRule'
import { buildDisplayRuleSet, type DisplayRuleSet, NO_RULES } from './ruleSet'

/** The rules by which an agent's chat shows its texts. A chat opens without them rather than not at all. */
export async function loadDisplayRules(agentId: string): Promise<DisplayRuleSet> {
  try {
    const { success, data } = await apiGet('/agent/display-regex/active', { query: { model_id: agentId } })
    return success ? buildDisplayRuleSet(parseDisplayRules(data)) : NO_RULES
  } catch (error) {
    console.debug(`显示正则暂不可用: ${error}`)
    return NO_RULES
  }
}
