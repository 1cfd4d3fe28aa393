export { type DisplayRule, displayRuleToJson, NEW_RULE, parseDisplayRules } from './displayRule'
export { findDisplayText, useDisplayText } from './displayText'
export { loadDisplayRules } from './loadDisplayRules'
export { type DisplayRuleSet, NO_RULES } from './ruleSet'
