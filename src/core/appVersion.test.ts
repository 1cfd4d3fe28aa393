import { expect, test } from 'vitest'
import { isVersionBelow } from './appVersion'

test.each([
  ['1.9.0+45', '1.10', true],
  ['1.10.0', '1.10', false],
  ['1.10', '1.10.1', true],
  ['2', '1.99.99', false],
  ['1.2.3-beta', '1.2.1', true],
])('version %s is below %s: %s', (version, minimum, isBelow) => {
  expect(isVersionBelow(version, minimum)).toBe(isBelow)
})
