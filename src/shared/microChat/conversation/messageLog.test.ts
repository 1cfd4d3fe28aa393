import { expect, test } from 'vitest'
import type { JsonObject } from '@/core/json'
import { chatRoad } from '../roads'
import { createMessageLog } from './messageLog'

/** A log whose service answers when the test says so. */
function openLog() {
  const loads: ((...texts: string[]) => void)[] = []
  const load = () =>
    new Promise<JsonObject[]>((answer) => {
      loads.push((...texts) => answer(texts.map((content, time) => ({ id: content, content, time }))))
    })
  const log = createMessageLog({ ...chatRoad, load }, '10001')
  const begin = async (isMereLook = false) => {
    const loaded = log.load(isMereLook, () => {})
    await new Promise((done) => setTimeout(done))
    return { loaded, answer: loads.at(-1) ?? expect.unreachable() }
  }
  return { log, begin, read: () => log.get().messages.map(({ content }) => content) }
}

test('changes made while messages load are kept until the next full load', async () => {
  const { log, begin, read } = openLog()
  const first = await begin()
  first.answer('一', '二')
  expect([await first.loaded, read()]).toEqual([true, ['一', '二']])
  const second = await begin()
  log.learn((messages) => messages.filter(({ id }) => id !== '一'))
  second.answer('一', '二', '三')
  await second.loaded
  expect(read()).toEqual(['二', '三'])
  const look = await begin(true)
  look.answer('一', '二', '三')
  await look.loaded
  expect(read()).toEqual(['二', '三'])
  const third = await begin()
  third.answer('一', '二', '三')
  await third.loaded
  expect(read()).toEqual(['一', '二', '三'])
})

test('only the newest of several loads counts, however late the others answer', async () => {
  const { begin, read } = openLog()
  const [first, second] = [await begin(), await begin()]
  second.answer('新')
  expect(await second.loaded).toBe(true)
  first.answer('旧')
  expect([await first.loaded, read()]).toEqual([false, ['新']])
})
