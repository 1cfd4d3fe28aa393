export { type DisplayRule, displayRuleToJson, NEW_RULE, parseDisplayRule, parseDisplayRules } from './displayRule'
export { loadDisplayRules } from './loadDisplayRules'
export { type DisplayRuleSet, displayTextFor, NO_RULES } from './ruleSet'
