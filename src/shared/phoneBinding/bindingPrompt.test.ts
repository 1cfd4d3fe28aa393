/*
 * Tests the rules of the binding prompt with a fake clock and ready answers in place of the dialog
 * and the page. Each call of `startPrompt` builds a separate prompt, so no refusal or open count
 * carries over.
 */
import { expect, test } from 'vitest'
import { createBindingPrompt } from './bindingPrompt'

const TEXTS = { title: '需要先绑定手机号', message: '绑定后就能聊天' }

function startPrompt({ wantsToBind = false, hasBound = true } = {}) {
  let time = 0
  let asked = 0
  const prompt = createBindingPrompt({
    ask: async () => {
      asked++
      return wantsToBind
    },
    openPage: async () => hasBound,
    now: () => time,
  })
  return {
    prompt,
    countAsked: () => asked,
    pass: (milliseconds: number) => {
      time += milliseconds
    },
  }
}

test('the prompt returns whether a phone number was bound in the end', async () => {
  expect(await startPrompt({ wantsToBind: true }).prompt.show(TEXTS)).toBe(true)
  expect(await startPrompt({ wantsToBind: true, hasBound: false }).prompt.show(TEXTS)).toBe(false)
})

test('two callers share one prompt, and a caller can avoid a second one within 1.5 seconds', async () => {
  const { prompt, countAsked, pass } = startPrompt()
  await Promise.all([prompt.show(TEXTS), prompt.show(TEXTS)])
  // The refusal was at time 0, so at 1499 the pause of 1500 still holds and nobody is asked.
  pass(1499)
  await prompt.show(TEXTS, { respectCooldown: true })
  expect(countAsked()).toBe(1)
  // Without `respectCooldown` the pause is ignored. This refusal at 1499 starts a new one, which
  // is just over at 2999, so the last call asks again.
  await prompt.show(TEXTS)
  pass(1500)
  await prompt.show(TEXTS, { respectCooldown: true })
  expect(countAsked()).toBe(3)
})

test('the prompt does not open over the binding page', async () => {
  const { prompt, countAsked } = startPrompt()
  // Not awaited yet, because the page has to count as open during the next checks.
  const page = prompt.openBindPhonePage(true)
  expect(prompt.isBinding.get()).toBe(true)
  await prompt.show(TEXTS)
  expect(countAsked()).toBe(0)
  await page
  await prompt.show(TEXTS)
  expect(countAsked()).toBe(1)
})
