import { expect, test } from 'vitest'
import { createMessageReader } from './messageReader'

const linesOf = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: index, content: `${index}`, time: index, image: { url: 'a' } }))

test('loading a conversation again creates new records only for changed messages', async () => {
  const reader = createMessageReader()
  expect(reader.readNewest(linesOf(5000)).at(-1)?.id).toBe('4999')
  const all = await reader.readAll(linesOf(5000), () => true)
  const lines = linesOf(5000)
  lines[3] = { id: 3, content: '改', time: 3, image: { url: 'a' } }
  const again = await reader.readAll(lines, () => true)
  expect(again.filter((message, index) => message !== all[index]).map(({ content }) => content)).toEqual(['改'])
})

test('two messages with the same id get different row ids, which stay the same', async () => {
  const reader = createMessageReader()
  const read = () =>
    reader.readAll(
      ['甲', '乙'].map((content) => ({ id: 7, content })),
      () => true,
    )
  const messages = await read()
  expect(messages.map(({ id, content }) => [id, content])).toEqual([
    ['7', '甲'],
    ['7#2', '乙'],
  ])
  expect((await read()).every((message, index) => message === messages[index])).toBe(true)
})
