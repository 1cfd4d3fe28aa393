/*
 * Checks how a shared chat fills in its missing title and pictures, and how a raw page of history
 * becomes items. The tests of the shared chat go through one helper, which builds a fresh record,
 * completes it and returns the look it ends with. The test service is common to all tests here, so
 * requests are compared with a count taken beforehand.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { parseHistoryPage } from '../history/historyEntry'
import { createSharedRecord } from './sharedRecord'

const app = runTestService()
const NOTHING = {
  agentId: '1',
  targetType: 'model',
  profileType: 'casual',
  agentName: '',
  agentAvatarUrl: '',
  backgroundUrl: '',
}

/**
 * With a path, the service gives data as a successful answer there until the record is complete.
 * The rule is then removed, so that it can't answer for a later case.
 */
async function complete(target: Partial<typeof NOTHING>, path?: string, data?: unknown) {
  const remove = path && app.service.faults.add({ path, refuse: { code: 200, data } })
  const record = createSharedRecord({ ...NOTHING, ...target })
  await record.complete()
  if (remove) remove()
  return record.look.get()
}

test('a shared chat without a name or picture loads them from its agent, friend or story', async () => {
  const agent = { model_name: '沈砚', avatar_url: '/a.jpg', background_url: '/b.jpg' }
  expect(await complete({}, '/model/getModelInfo', agent)).toEqual({
    title: '沈砚',
    avatarUrl: '/a.jpg',
    backgroundUrl: '',
  })
  const friend = { result: { name: '阿白', bg_url: 'null', cover_url: '/c.jpg' } }
  // The code is trimmed and lower-cased before it is compared, so ' DEZIV ' still leads to the
  // phone address. The text 'null' counts as missing, which makes cover_url the background.
  expect(await complete({ targetType: 'qq', profileType: ' DEZIV ' }, '/phone/getQQInfo', friend)).toMatchObject({
    title: '阿白',
    backgroundUrl: '/c.jpg',
  })
  const story = { title: 'null', story_title: '雾港来信' }
  expect(await complete({ agentId: 'a/../b', targetType: 'Story' }, '/story/a%2F..%2Fb', story)).toMatchObject({
    title: '雾港来信',
  })
})

test('a shared chat with a name and a background sends no request, and a failed request changes nothing', async () => {
  const before = app.service.seen.length
  const named = { agentName: ' 沈砚 ', backgroundUrl: '/b.jpg' }
  expect(await complete(named)).toMatchObject({ title: '沈砚', backgroundUrl: '/b.jpg' })
  // A blank agent id ends the call before any request, so the count below stays the same.
  await complete({ agentId: ' ' })
  expect(app.service.seen.length).toBe(before)
  app.service.faults.add({ path: '/model/getModelInfo', refuse: { code: 500 } })
  expect(await complete({})).toEqual({ title: '', avatarUrl: '', backgroundUrl: '' })
})

test('the history leaves out entries that are not agents, but counts them to know whether there are more', () => {
  const item = (id: number, type = 0) => ({ model_id: id, type, connect_number: '12' })
  // Ten raw entries: ids 1 to 7, id 1 again, one of type 2 and one without an id. Seven remain.
  const page = parseHistoryPage([
    ...Array.from({ length: 7 }, (_, id) => item(id + 1)),
    item(1),
    item(8, 2),
    { type: 0 },
  ])
  expect([page.items.length, page.hasMore]).toEqual([7, true])
  expect(page.items[0]).toMatchObject({ name: '未命名智能体', connectCount: 12 })
  expect(parseHistoryPage({ items: [] })).toMatchObject({ items: [], hasMore: false })
})
