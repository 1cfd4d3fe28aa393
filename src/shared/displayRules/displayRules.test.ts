/*
 * Follows an author's rules from the service's answer to the displayed text, including the limits
 * on time, length and cached results. Rule sets keep state: a run can count as slow or disable its
 * rule, and results are cached for each set. Tests that depend on this therefore build their own
 * set. Spies on the clock and on replacing are shared by the whole file, so they must be restored.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { type DisplayRule, findDisplayText, loadDisplayRules, NEW_RULE, parseDisplayRules } from '.'
import { mayTakeForever } from './mayTakeForever'
import { applyDisplayRules, buildDisplayRuleSet, isQuick } from './ruleSet'

const app = runTestService()

const rulesOf = (...rules: Partial<DisplayRule>[]) =>
  buildDisplayRuleSet(rules.map((rule) => ({ ...NEW_RULE, ...rule })))
/**
 * This calls the rules directly, without the cache and without the check for slow patterns.
 */
const show = (text: string, ...rules: Partial<DisplayRule>[]) => applyDisplayRules(rulesOf(...rules), text, false)

test('only enabled rules for displayed text are applied, and an invalid rule does not stop the others', async () => {
  const agent = app.service.state.agents.get('10001')
  if (!agent) throw new Error('no agent')
  agent.displayRules = [
    { findRegex: 'a', replaceWith: 'b' },
    { findRegex: '(', replaceWith: 'x' },
    { findRegex: 'b', replaceWith: 'c', applyPhase: 'BOTH' },
    { findRegex: 'c', replaceWith: 'prompt', applyPhase: 'PROMPT' },
    { findRegex: 'c', replaceWith: 'off', enabled: false },
  ]
  const rules = await loadDisplayRules('10001')
  // The rules run in a chain: "aa" becomes "bb", then "cc". The rule "(" doesn't compile and is
  // left out.
  expect(findDisplayText(rules, 'aa', false)).toBe('cc')
  expect(findDisplayText(rules, 'aa', true)).toBe('aa')
  app.service.faults.add({ path: '/agent/display-regex/active', refuse: { code: 500, message: '' } })
  expect(await loadDisplayRules('10001')).toEqual([])
})

test('invalid rules are left out, and yes/no fields must be booleans', () => {
  const [rule, ...others] = parseDisplayRules([
    { applyToAi: 'false', applyToUser: 'true', findRegex: 7 },
    'broken',
    null,
  ])
  // The text "false" isn't the boolean, so `applyToAi` keeps its default of true, and the text
  // "true" doesn't switch on `applyToUser`.
  expect(rule).toEqual({ ...NEW_RULE, findRegex: '7' })
  expect(others).toEqual([])
})

// A group that took no part, like {{3}} in "(c)?", becomes empty, while {{4}} stays because there
// is no such group. "$1" stays as it is, because the replacement comes from a function.
test.each([
  ['*风* 和 *海*', '\\*(\\S+)\\*', '【{{1}}】', 'g', '【风】 和 【海】'],
  ['aA', 'a', '-', 'GI', '--'],
  ['aa', 'a', '-', '', '-a'],
  ['ab', '(a)(b)(c)?', '{{ 2 }}{{1}}{{3}}{{4}}{{match}}{{0}}', 'g', 'ba{{4}}abab'],
  ['a', 'a', '{{}}{{100}}{{x}}{{1', 'g', '{{}}{{100}}{{x}}{{1'],
  ['a', '(a)', '.b{{{1}}} {{ {{match}}', 'g', '.b{a} {{ a'],
  ['海', '(?<name>海)', '{{1}}$1', 'g', '海$1'],
  ['一\n二', '一.二', '', 's', ''],
])('in %j, %j is replaced by %j', (text, findRegex, replaceWith, regexFlags, result) => {
  expect(show(text, { findRegex, replaceWith, regexFlags })).toBe(result)
})

test('a rule is switched off after three slow runs in a row or one very slow run', () => {
  let spent = 0
  let now = 0
  // Each reading moves the clock on by `spent`, so the two readings around a run differ by exactly
  // that time.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += spent))
  const run = (times: readonly number[]) => {
    const rules = rulesOf({ findRegex: 'a', replaceWith: 'b' })
    return times.map((time) => {
      spent = time
      return applyDisplayRules(rules, 'a', false)
    })
  }
  // The third slow run still returns its result. Only the next run skips the rule.
  expect(run([35, 35, 35, 1])).toEqual(['b', 'b', 'b', 'a'])
  // The run of 10 ms sets the count back to zero, so the two slow runs after it aren't enough.
  expect(run([35, 35, 10, 35, 35, 1])).toEqual(['b', 'b', 'b', 'b', 'b', 'b'])
  expect(run([450, 1])).toEqual(['b', 'a'])
  clock.mockRestore()
})

test('rules that multiply a text are stopped, and the other rules still work', () => {
  const tenfold = { findRegex: '[\\s\\S]+', replaceWith: '{{match}}'.repeat(10) }
  const everySign = { findRegex: '.', replaceWith: 'x'.repeat(10_000) }
  const longTemplate = { findRegex: '.+', replaceWith: '{{match}}'.repeat(100_000) }
  const start = performance.now()
  const shown = show('海'.repeat(50), ...Array(9).fill(tenfold), everySign, longTemplate, {
    findRegex: '^海',
    replaceWith: '风',
  })
  // Three tenfold rules turn 50 signs into 50,000. A fourth would make 500,000, over the limit of
  // 200,000, so it and the later multiplying rules fail and leave the text alone.
  expect(shown).toBe(`风${'海'.repeat(49_999)}`)
  expect(performance.now() - start).toBeLessThan(2000)
  // a text that was already too long may still be changed
  expect(show('a'.repeat(300_000), { findRegex: '^a', replaceWith: 'b' })?.[0]).toBe('b')
})

test('the last two hundred displayed texts are cached, separately for the user and the agent', () => {
  const rules = rulesOf({ findRegex: 'a', replaceWith: 'b', applyToUser: true })
  // A cached text needs no replacing, so a call of this method shows that the rules really ran.
  const replace = vi.spyOn(RegExp.prototype, Symbol.replace)
  const count = (text: string, isUser = false) => {
    replace.mockClear()
    findDisplayText(rules, text, isUser)
    return replace.mock.calls.length > 0
  }
  expect([count('first'), count('first'), count('first', true)]).toEqual([true, false, true])
  for (let number = 0; number < 200; number++) findDisplayText(rules, `text ${number}`, false)
  // The 200 new texts pushed out "first". Caching it again removes only "text 0", the oldest.
  expect([count('first'), count('text 199')]).toEqual([true, false])
  replace.mockRestore()
})

test('recognizes patterns that could run forever', () => {
  // In the last pattern, the first ")" is inside a character class and doesn't close the group.
  const dangerous = ['(a+)+$', '(a|aa)*b', '(?:\\w+\\s?)*!', '((a*))+', '(a?){30}', '(.*,){2,}x', '([)]+)*']
  const harmless = [
    '<status>([\\s\\S]*?)</status>',
    '(a|b)c+',
    '\\(a+\\)+',
    '[(+]+',
    '(?:ab)+',
    '(a){2,}',
    '(?<name>a)*',
  ]
  expect(dangerous.filter(mayTakeForever)).toEqual(dangerous)
  expect(harmless.filter(mayTakeForever)).toEqual([])
})

test('recognizes patterns that are slow on long texts, and accepts common ones', () => {
  const isQuickOn = (text: string) => (findRegex: string) => rulesOf({ findRegex }).every((rule) => isQuick(rule, text))
  // For ".*.*#", a thousand signs give 1000 starts × 1000 divisions × 1000 signs, far over the
  // limit of 20 million steps.
  const slow = ['.*.*#', '.*.*.*#', '[\\s\\S]*?.+x', '(?:\\w|风).*a*.*#', '.{0,900}a*.*#', '(a|b)a*a*a*#']
  expect(slow.filter(isQuickOn('a'.repeat(1000)))).toEqual([])
  const card = `<状态>\n日期：三月七日\n地点：海边的旧灯塔\n心情：「有点想你」\n</状态>`
  const usual = [
    '<状态>\\s*日期：(.*?)\\n地点：(.*?)\\n心情：(.*?)\\n</状态>',
    '<状态>([\\s\\S]*?)</状态>',
    '^\\s*[-*]\\s+(.*)$',
    '\\*\\*(.+?)\\*\\*',
    '“([^”]*)”',
    '(“)(.*?)(”)\\s*$',
  ]
  // Most of these have too many repeats for the rough estimate. They pass because the fixed text
  // before a repeat, such as "日期：", is found in few places.
  expect(usual.filter(isQuickOn(`${'“海风”吹过来，他**回头**看你。\n'.repeat(100)}${card}`))).toEqual(usual)
})
