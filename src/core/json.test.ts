import { expect, test } from 'vitest'
import { isOwnMessage, pickBool, pickMessageText, pickText, pickTime, readMessageTime, readTruthy } from './fields'
import {
  type JsonObject,
  parseJson,
  readBool,
  readInt,
  readObjectList,
  readOptionalInt,
  readPositiveInt,
  readText,
  readTime,
} from './json'

test('invalid texts and numbers are read as the default, and invalid records are left out of lists', () => {
  expect([readText(12), readText(' null ', 'x'), readText(' a ')]).toEqual(['12', 'x', 'a'])
  expect([readInt(3.9), readInt('42'), readInt('4.2', 7), readInt('', 7), readInt('x')]).toEqual([3, 42, 7, 7, 0])
  expect([readPositiveInt(0, 5), readPositiveInt(-5, 5), readOptionalInt('')]).toEqual([5, 5, undefined])
  expect(readObjectList([{ a: 1 }, 3, { a: 2 }], (o) => o.a)).toEqual([1, 2])
  const readName = (object: JsonObject) => (object.name as string).trim()
  expect(readObjectList([{ name: 'a ' }, {}, { name: 'b' }], readName)).toEqual(['a', 'b'])
  expect(() => readObjectList([{}], readName)).toThrow(TypeError)
})

test('each way to read a boolean accepts its own values', () => {
  const values = ['TRUE', '1', ' 1 ', 0, 1, 2, ' true']
  expect(values.map((v) => readBool(v))).toEqual([true, false, false, false, true, true, false])
  expect(values.map((v) => readBool(v, 'trimmed'))).toEqual([true, true, true, false, true, true, true])
  expect(values.map((v) => readBool(v, 'strict'))).toEqual([true, true, false, false, true, false, false])
  expect(['Y', ' yes', 0.0, '1', 'on'].map(readTruthy)).toEqual([true, true, false, true, false])
})

test('times are read from texts and numbers, and invalid ones are undefined', () => {
  expect(readTime('2026-01-02 03:04:05')).toEqual(new Date(2026, 0, 2, 3, 4, 5))
  expect(readTime('2026-01-02')).toEqual(new Date(2026, 0, 2))
  expect(readTime('2026-01-02T03:04:05.123456Z')).toEqual(new Date(Date.UTC(2026, 0, 2, 3, 4, 5, 123)))
  expect([readTime(''), readTime('soon')]).toEqual([undefined, undefined])
  // nanoseconds: formatting such a "time" would fail
  expect(pickTime({ at: 1_767_098_400_000_000_000, on: 1_767_098_400_000 }, ['at', 'on'])?.getFullYear()).toBe(2025)
})

test('the first usable value is read from a list of field names', () => {
  expect(pickText({ a: ' NULL ', b: 'x' }, ['a', 'b'])).toBe('x')
  expect(pickMessageText({ a: 'NULL', b: 'x' }, ['a', 'b'])).toBe('NULL')
  expect(pickBool({ a: 'yes', b: '0' }, ['a', 'b'], true)).toBe(false)
  expect([{ is_me: false, role: 'user' }, { sender_type: 'USER' }, { from: 'agent' }, {}].map(isOwnMessage)).toEqual([
    false,
    true,
    false,
    false,
  ])
  expect(readMessageTime({ time: '1700000000' })).toBe(1700000000)
  expect(readMessageTime({ time: '2026-01-02 03:04' })).toBe(new Date(2026, 0, 2, 3, 4).getTime())
})

test('long numeric ids are read as text with all their digits', () => {
  const text = '{"id":12345678901234567890,"s":"12345678901234567890","f":0.1234567890123456,"n":[1,9007199254740993]}'
  expect(parseJson(text)).toEqual({
    id: '12345678901234567890',
    s: '12345678901234567890',
    f: 0.1234567890123456,
    n: [1, '9007199254740993'],
  })
})
