import type { DisplayRule } from '@/shared/displayRules'
import type { TavernImportResult } from './tavernImport'

export const MOST_RULES = 20
/** Rules for prompts run in the service before each reply, so only a few are allowed. */
export const MOST_PROMPT_RULES = 5

export const RULE_SCOPES = [
  { value: 'DISPLAY', label: '仅显示' },
  { value: 'PROMPT', label: '仅提示词' },
  { value: 'BOTH', label: '两者' },
] as const

export const countPromptRules = (rules: readonly DisplayRule[]): number =>
  rules.filter(({ applyPhase }) => applyPhase === 'PROMPT' || applyPhase === 'BOTH').length

export const ignoresCase = ({ regexFlags }: DisplayRule): boolean => regexFlags.includes('i')

export const setIgnoresCase = ({ regexFlags }: DisplayRule, ignores: boolean): Pick<DisplayRule, 'regexFlags'> => ({
  regexFlags: regexFlags.replaceAll('i', '') + (ignores ? 'i' : ''),
})

/** Adds as many of the imported rules as fit. The summary tells the user what happened to the others. */
export function addImportedRules(
  rules: readonly DisplayRule[],
  { rules: found, ignored }: TavernImportResult,
): { rules: readonly DisplayRule[]; summary: string } {
  const taken = found.slice(0, Math.max(0, MOST_RULES - rules.length))
  const skipped = found.length - taken.length
  const lines = [
    `已导入 ${taken.length} 条`,
    skipped > 0 && `超出上限的 ${skipped} 条已跳过`,
    ignored.length > 0 && `不支持的设置已忽略：${ignored.join('、')}`,
  ]
  return { rules: [...rules, ...taken], summary: lines.filter(Boolean).join('\n') }
}
