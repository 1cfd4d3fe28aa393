import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type DisplayRuleSet, NEW_RULE, useDisplayText } from '.'
import { buildDisplayRuleSet } from './ruleSet'

const Message = ({ rules, text }: { rules: DisplayRuleSet; text: string }) => (
  <p>{useDisplayText(rules, text, false)}</p>
)

test('a rule that never ends is switched off beside the page, and the others still work', async () => {
  const endless = { ...NEW_RULE, findRegex: '(a+)+$', replaceWith: '' }
  const rules = buildDisplayRuleSet([endless, { ...NEW_RULE, findRegex: '雨', replaceWith: '雪' }])
  const start = performance.now()
  await render(<Message rules={rules} text={`${'a'.repeat(40)} 雨`} />)
  expect(performance.now() - start).toBeLessThan(2000)
  await expect.element(page.getByText(`${'a'.repeat(40)} 雪`)).toBeVisible()
  expect(rules[0]?.disabled).toBe(true)
})
