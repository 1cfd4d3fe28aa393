/*
 * Draws a message in a browser, where slow rules are left to a worker. The first drawing shows the
 * original text, and the changed one appears when the worker is done.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type DisplayRuleSet, NEW_RULE, useDisplayText } from '.'
import { buildDisplayRuleSet } from './ruleSet'

const Message = ({ rules, text }: { rules: DisplayRuleSet; text: string }) => (
  <p>{useDisplayText(rules, text, false)}</p>
)

// The first pattern is recognized by its form, the second only by its steps, so it needs the
// longer text.
test.each([
  ['(a+)+$', 40],
  ['.*.*.*#', 1000],
])(
  'the endless rule %s is switched off without blocking the page, and the other rules still work',
  async (findRegex, length) => {
    const endless = { ...NEW_RULE, findRegex, replaceWith: '' }
    const rules = buildDisplayRuleSet([endless, { ...NEW_RULE, findRegex: '雨', replaceWith: '雪' }])
    const start = performance.now()
    await render(<Message rules={rules} text={`${'a'.repeat(length)} 雨`} />)
    expect(performance.now() - start).toBeLessThan(2000)
    await expect.element(page.getByText(`${'a'.repeat(length)} 雪`)).toBeVisible()
    expect(rules[0]?.disabled).toBe(true)
  },
)
