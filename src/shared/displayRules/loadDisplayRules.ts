import { fetchDisplayRules } from './api'
import { buildDisplayRuleSet, type DisplayRuleSet, NO_RULES } from './ruleSet'

/** Loads the rules for showing an agent's texts. If that fails, the chat works without them. */
export async function loadDisplayRules(agentId: string): Promise<DisplayRuleSet> {
  try {
    return buildDisplayRuleSet(await fetchDisplayRules(agentId))
  } catch (error) {
    console.debug(`显示正则暂不可用: ${error}`)
    return NO_RULES
  }
}
