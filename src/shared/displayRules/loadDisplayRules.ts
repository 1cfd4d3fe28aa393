import { fetchDisplayRules } from './api'
import { buildDisplayRuleSet, type DisplayRuleSet, NO_RULES } from './ruleSet'

/** The rules by which an agent's chat shows its texts. A chat opens without them rather than not at all. */
export async function loadDisplayRules(agentId: string): Promise<DisplayRuleSet> {
  try {
    return buildDisplayRuleSet(await fetchDisplayRules(agentId))
  } catch (error) {
    console.debug(`显示正则暂不可用: ${error}`)
    return NO_RULES
  }
}
