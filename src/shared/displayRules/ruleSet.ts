import type { DisplayRule } from './displayRule'
import { mayTakeForever } from './mayTakeForever'
import { countSteps, findRepeats, type Repeat } from './repeats'

/** A rule that is ready to run. Running it changes the last two fields. */
export interface CompiledDisplayRule {
  readonly name: string
  readonly pattern: RegExp
  readonly replacement: string
  readonly applyToAi: boolean
  readonly applyToUser: boolean
  /** It may never end, so it only runs in the worker. */
  readonly isRisky: boolean
  readonly repeats: readonly Repeat[]
  /** The rule has failed or was too slow. It is skipped until the rules are loaded again. */
  disabled: boolean
  /** The number of slow runs in a row. */
  slowRuns: number
}

/** The rules of one agent, in its author's order. A reload makes a new set. */
export type DisplayRuleSet = readonly CompiledDisplayRule[]

export const NO_RULES: DisplayRuleSet = []

function compileDisplayRule(rule: DisplayRule): CompiledDisplayRule | undefined {
  const { scriptName, findRegex, replaceWith, applyToAi, applyToUser } = rule
  if (!findRegex) return undefined
  const flags = [...'gims'].filter((flag) => rule.regexFlags.toLowerCase().includes(flag)).join('')
  try {
    const pattern = new RegExp(findRegex, `${flags}u`)
    const name = scriptName || findRegex
    const speed = { isRisky: mayTakeForever(findRegex), repeats: findRepeats(findRegex), disabled: false, slowRuns: 0 }
    return { name, pattern, replacement: replaceWith, applyToAi, applyToUser, ...speed }
  } catch (error) {
    console.debug(`显示正则编译失败，已跳过：${scriptName} ${error}`)
    return undefined
  }
}

/** A phone needs a few tenths of a second for this. */
const MOST_STEPS = 20_000_000

/** Whether a rule is sure to finish a text soon. */
export const isQuick = ({ isRisky, repeats, pattern }: CompiledDisplayRule, text: string): boolean =>
  !isRisky &&
  // this estimate is usually enough, so that the steps needn't be counted
  (text.length ** (repeats.length + 1) <= MOST_STEPS || countSteps(repeats, text, pattern.flags) <= MOST_STEPS)

/** Keeps only the rules for showing texts. Rules that only change the prompt run in the service. */
export const buildDisplayRuleSet = (rules: readonly DisplayRule[]): DisplayRuleSet =>
  rules
    .filter(({ enabled, applyPhase }) => enabled && (applyPhase === 'DISPLAY' || applyPhase === 'BOTH'))
    .flatMap((rule) => compileDisplayRule(rule) ?? [])

const PLACEHOLDER = /\{\{(?:match|([^{}]*))\}\}/g

/**
 * The greatest length of a result, unless the text was already longer. A rule can repeat its match, and the next rule
 * can repeat that result, so a few of them could turn one word into gigabytes.
 */
const MOST_SIGNS = 200_000

const countSigns = (before: number, added: string): number => {
  const count = before + added.length
  if (count > MOST_SIGNS) throw new RangeError('the result would be too long')
  return count
}

/** Puts the match and its groups into the template. Other placeholders stay as they are. */
function expandReplacement(template: string, groups: readonly (string | undefined)[]): string {
  let signs = 0
  const find = (placeholder: string, inner?: string) => {
    if (inner === undefined) return groups[0] ?? ''
    const number = inner.trim()
    return /^\d{1,2}$/.test(number) && Number(number) < groups.length ? (groups[Number(number)] ?? '') : placeholder
  }
  return template.replace(PLACEHOLDER, (placeholder, inner?: string) => {
    const part = find(placeholder, inner)
    signs = countSigns(signs, part)
    return part
  })
}

/**
 * A run that takes longer than `SLOW_MS` is slow, and `MOST_SLOW_RUNS` of them in a row switch the rule off. A single
 * run over `FAR_TOO_SLOW_MS` does the same.
 */
const SLOW_MS = 30
export const FAR_TOO_SLOW_MS = 400
const MOST_SLOW_RUNS = 3

function runRule(rule: CompiledDisplayRule, text: string): string {
  const start = performance.now()
  let result: string
  let signs = 0
  try {
    result = text.replace(rule.pattern, (...found: unknown[]) => {
      // the groups are followed by the position, the whole text and, with named groups, an object
      const end = found.findIndex((part, place) => place > 0 && typeof part === 'number')
      const part = expandReplacement(rule.replacement, found.slice(0, end) as (string | undefined)[])
      signs = countSigns(signs, part)
      return part
    })
    if (result.length > text.length) countSigns(0, result)
  } catch (error) {
    rule.disabled = true
    console.debug(`显示正则执行失败，已禁用：${rule.name} ${error}`)
    return text
  }
  const spent = performance.now() - start
  if (spent <= SLOW_MS) rule.slowRuns = 0
  else if (spent > FAR_TOO_SLOW_MS) {
    rule.disabled = true
    console.debug(`显示正则单次严重超时（${Math.trunc(spent)}ms），已禁用：${rule.name}`)
  } else if (++rule.slowRuns >= MOST_SLOW_RUNS) {
    rule.disabled = true
    console.debug(`显示正则连续 ${rule.slowRuns} 次超时，已禁用：${rule.name}`)
  }
  return result
}

/**
 * Runs the rules for one side of the chat, each on the result of the previous one. `mayRun` is called before each rule.
 * If it returns false, this returns undefined.
 */
export function applyDisplayRules(
  rules: DisplayRuleSet,
  text: string,
  isUser: boolean,
  mayRun: (rule: CompiledDisplayRule, text: string, place: number) => boolean = () => true,
): string | undefined {
  let result = text
  for (const [place, rule] of rules.entries()) {
    if (rule.disabled || !(isUser ? rule.applyToUser : rule.applyToAi)) continue
    if (!mayRun(rule, result, place)) return undefined
    result = runRule(rule, result)
  }
  return result
}
