import { expect, test } from 'vitest'
import { stepNumber } from './stepNumber'

test.each<[string, number, number | undefined, number | undefined, string]>([
  ['', 100, 1, 100000, '100'],
  ['x', -100, 1, 100000, '1'],
  ['99950', 100, 1, 100000, '100000'],
  ['100000', 100, 1, 100000, '100000'],
  [' -5 ', -1, undefined, undefined, '-6'],
  ['12.5', 1, 1, 100, '13'],
])('%j stepped by %i within %s and %s gives %s', (text, delta, min, max, result) => {
  expect(stepNumber(text, delta, min, max)).toBe(result)
})
