/*
 * Pins by examples, none with a question mark, which Chinese sentences count as asking by their
 * words and form alone.
 */
import { expect, test } from 'vitest'
import { isQuestion } from './questions'

test.each([
  ['今天星期几', true],
  ['甜的还是咸的', true],
  ['你送我的花呢', true],
  ['你想吃什么我给你做', true],
  ['如果我明天不来了呢', true],
  ['什么都没听懂', false],
  ['说不上来为什么', false],
  ['我妈又问我什么时候结婚', false],
  ['去哪还没想好', false],
  ['但我还是很怕', false],
  ['在等公交呢', false],
  ['我们几个人去爬山', false],
])('"%s" asks something: %s', (text, expected) => {
  expect(isQuestion(text)).toBe(expected)
})
