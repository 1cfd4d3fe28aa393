import { asJsonObject, type JsonObject, readObjectList, readRawText } from '@/core/json'

export type RulePhase = 'DISPLAY' | 'PROMPT' | 'BOTH'

/**
 * An author's rule that changes how texts look in the chat, what the model receives, or both. The fields have the names
 * that the service and exported files use.
 */
export interface DisplayRule {
  readonly scriptName: string
  readonly findRegex: string
  readonly regexFlags: string
  /** "{{1}}" stands for a group, "{{match}}" for the whole match. */
  readonly replaceWith: string
  readonly applyToAi: boolean
  readonly applyToUser: boolean
  /** Unknown values are kept, because the service may add phases. */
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

/** Skips broken elements. */
export const parseDisplayRules = (value: unknown): DisplayRule[] => readObjectList(value, parseDisplayRule)

/** Writes only the fields that the service knows. */
export const displayRuleToJson = (rule: DisplayRule): JsonObject => ({ ...parseDisplayRule(asJsonObject(rule) ?? {}) })
