import { expect, test } from 'vitest'
import { readListEnd } from './listEnd'

const COUNT = 3000

/** Splits an answer into parts, even in the middle of a character. */
function arrive(body: unknown) {
  const bytes = new TextEncoder().encode(JSON.stringify(body))
  return Array.from({ length: Math.ceil(bytes.length / 9999) }, (_, index) =>
    bytes.slice(index * 9999, (index + 1) * 9999),
  )
}

const listOf = (fields: object) =>
  Array.from({ length: COUNT }, (_, id) => ({ id, text: '外面风大，先坐下。', ...fields }))

test.each([
  ['plain text', {}],
  ['text that looks like records', { text: '},{"id":1},{"id":2,"text":"' }],
  ['text that contains records', { text: '},{},{},[],' }],
  ['lists inside records', { tags: [{ a: 1 }, { a: 2 }, { a: 3 }], by: { id: 1 } }],
])('reads only the last records of a long list: %s', (_, fields) => {
  const messages = listOf(fields)
  const end = readListEnd(arrive({ code: 200, data: { messages } })) as { data: { messages: unknown[] } }
  const count = end.data.messages.length
  expect(count).toBeGreaterThan(50)
  expect(end).toEqual({ code: 200, data: { messages: messages.slice(-count) } })
})

test.each([
  ['the answer is short', { data: [{ id: 1 }, { id: 2 }] }],
  ['the answer has no list', { data: '字'.repeat(99_999) }],
  ['the answer has another list at a deeper level', { code: 200, info: { tags: [{ id: 1 }] }, messages: listOf({}) }],
])('returns undefined if %s', (_, body) => {
  expect(readListEnd(arrive(body))).toBeUndefined()
})
