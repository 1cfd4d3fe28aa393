import { expect, test } from 'vitest'
import { withoutLines, withReturned } from './returnedWords'

test('returned texts keep their order and come before newer text', () => {
  const first = withReturned('还有', '一')
  const both = withReturned(first, '二', ['一'])
  expect([first, both, withReturned('改过\n还有', '二', ['一'])]).toEqual([
    '一\n还有',
    '一\n二\n还有',
    '二\n改过\n还有',
  ])
  expect([withoutLines(both, '二'), withoutLines('二 ', '二'), withoutLines('十二 ', '二')]).toEqual([
    '一\n还有',
    '',
    '十二 ',
  ])
  expect(withoutLines('一\nhello ', '一')).toBe('hello ')
})
