import { asJsonObject, type JsonObject, readObjectList, readRawText } from '@/core/json'

export type RulePhase = 'DISPLAY' | 'PROMPT' | 'BOTH'

/**
 * An author's rule that changes how chat texts look, what the model is sent, or both. The service and other people's
 * exports know the fields by these names.
 */
export interface DisplayRule {
  readonly scriptName: string
  readonly findRegex: string
  readonly regexFlags: string
  /** "{{1}}" stands for a group, "{{match}}" for the whole match. */
  readonly replaceWith: string
  readonly applyToAi: boolean
  readonly applyToUser: boolean
  /** Kept as it came: later services may know more phases. */
  readonly applyPhase: RulePhase | (string & {})
  readonly enabled: boolean
}

export const NEW_RULE: DisplayRule = {
  scriptName: '',
  findRegex: '',
  regexFlags: 'g',
  replaceWith: '',
  applyToAi: true,
  applyToUser: false,
  applyPhase: 'DISPLAY',
  enabled: true,
}

const parseDisplayRule = (object: JsonObject): DisplayRule => ({
  scriptName: readRawText(object.scriptName, ''),
  findRegex: readRawText(object.findRegex, ''),
  regexFlags: readRawText(object.regexFlags, 'g'),
  replaceWith: readRawText(object.replaceWith, ''),
  applyToAi: object.applyToAi !== false,
  applyToUser: object.applyToUser === true,
  applyPhase: readRawText(object.applyPhase, 'DISPLAY'),
  enabled: object.enabled !== false,
})

/** One broken element costs only itself. */
export const parseDisplayRules = (value: unknown): DisplayRule[] => readObjectList(value, parseDisplayRule)

/** The fields that the service knows, and no others. */
export const displayRuleToJson = (rule: DisplayRule): JsonObject => ({ ...parseDisplayRule(asJsonObject(rule) ?? {}) })
