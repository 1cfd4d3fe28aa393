import { expect, test } from 'vitest'
import { NEW_RULE } from '@/shared/displayRules'
import { addImportedRules, countPromptRules, ignoresCase, setIgnoresCase } from './ruleChanges'
import { parseTavernRegexScripts } from './tavernImport'

const script = { scriptName: '状态', findRegex: '/<a\\/>(.)/gi', replaceString: '$1 $12 $123 {{match}}' }

test.each([
  ['a script', script],
  ['a list of scripts', [script]],
  ['a settings object', { regex_scripts: [script] }],
  ['an extension object', { extensions: { regexScripts: [script] } }],
  ['a character card', { name: '某人', data: { extensions: { regex_scripts: [script] } } }],
])('imports display rules from %s that is surrounded by other text', (_, value) => {
  const { rules, ignored } = parseTavernRegexScripts(`\ufeff给你：${JSON.stringify(value)}。好用！`)
  expect(rules).toEqual([
    {
      ...NEW_RULE,
      scriptName: '状态',
      findRegex: '<a/>(.)',
      regexFlags: 'gi',
      replaceWith: '{{1}} {{12}} {{12}}3 {{match}}',
      applyPhase: 'BOTH',
    },
  ])
  expect(ignored).toEqual([])
})

test('the import lists ignored settings once, skips scripts without a pattern, and throws for invalid JSON', () => {
  const { rules, ignored } = parseTavernRegexScripts(
    JSON.stringify([
      {
        findRegex: 'a',
        runOnEdit: true,
        placement: [1, 2],
        minDepth: 0,
        maxDepth: 3,
        trimStrings: [],
        promptOnly: true,
      },
      {
        regex: 'b',
        runOnEdit: true,
        substituteRegex: 1,
        minDepth: null,
        markdownOnly: true,
        disabled: true,
        flags: 'm',
      },
      { findRegex: ' ', minDepth: 4 },
      'broken',
    ]),
  )
  expect(ignored).toEqual(['作用位置', '最大深度', '编辑时运行', '宏替换模式'])
  expect(rules.map(({ applyPhase, enabled, regexFlags }) => [applyPhase, enabled, regexFlags])).toEqual([
    ['PROMPT', true, 'g'],
    ['DISPLAY', false, 'm'],
  ])
  expect(() => parseTavernRegexScripts('{"findRegex": ')).toThrow()
  expect(parseTavernRegexScripts('7').rules).toEqual([])
})

test('imports only as many rules as there is room for, and says how many were skipped', () => {
  const rules = Array.from({ length: 18 }, () => NEW_RULE)
  const found = { rules: Array.from({ length: 5 }, () => ({ ...NEW_RULE, findRegex: 'a' })), ignored: ['最小深度'] }
  const { rules: next, summary } = addImportedRules(rules, found)
  expect(next).toHaveLength(20)
  expect(summary).toBe('已导入 2 条\n超出上限的 3 条已跳过\n不支持的设置已忽略：最小深度')
})

test('counts all rules for the prompt, even disabled ones, and reads and sets the flag for ignoring case', () => {
  expect(countPromptRules([NEW_RULE, { ...NEW_RULE, applyPhase: 'BOTH', enabled: false }])).toBe(1)
  const rule = { ...NEW_RULE, regexFlags: 'igi' }
  expect([ignoresCase(rule), setIgnoresCase(rule, false), setIgnoresCase(NEW_RULE, true)]).toEqual([
    true,
    { regexFlags: 'g' },
    { regexFlags: 'gi' },
  ])
})
