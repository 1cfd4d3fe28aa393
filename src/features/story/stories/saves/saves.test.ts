import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import type { StorySave } from '../records/storySave'
import { createSavesList, sanitizeSaveName } from './savesList'
import { formatSaveTime } from './saveTexts'

const app = runTestService()
afterEach(() => snackSlot.clear())

const begin = async () => {
  const body = { new_save: true }
  const { data } = await apiPost<{ conversation_id: string }>('/story/50001/conversations', { body })
  return data?.conversation_id ?? ''
}

async function openList(conversationId: string, name = '') {
  const chosen: StorySave[] = []
  const questions = { rename: vi.fn(async () => name), confirmDelete: async () => true }
  const list = createSavesList({ storyId: '50001', conversationId }, questions, (save) => chosen.push(save))
  await list.load()
  const find = (id: string) => {
    const save = list.state.get().saves?.find((one) => one.conversationId === id)
    if (!save) throw new Error('no such save')
    return save
  }
  return { list, chosen, questions, find }
}

test("the only save can't be deleted, and deleting the open one opens another", async () => {
  const open = await begin()
  const alone = await openList(open)
  await alone.list.remove(alone.find(open))
  expect(snackSlot.get()?.text).toContain('这是唯一的存档')
  const other = await begin()
  const { list, chosen, find } = await openList(open)
  await list.remove(find(open))
  expect(chosen.map(({ conversationId }) => conversationId)).toEqual([other])
  expect([...app.service.state.storySaves.keys()]).toEqual([other])
})

test("a deleted save disappears from the list even if the next one can't be opened", async () => {
  const [open, other] = [await begin(), await begin()]
  const { list, chosen, find } = await openList(open)
  app.service.faults.add({ path: `/story/conversations/${other}/switch`, refuse: { code: 500, message: '' } })
  await list.remove(find(open))
  expect(list.state.get().saves?.map(({ conversationId }) => conversationId)).toEqual([other])
  expect([chosen, await list.close()]).toEqual([[], { isChanged: true, isOpenGone: true }])
})

test('a sheet that closes while the open save is being deleted still returns the save to open next', async () => {
  const [open, other] = [await begin(), await begin()]
  const { list, chosen, find } = await openList(open)
  app.service.faults.add({ path: `/story/conversations/${open}`, method: 'DELETE', times: 1, loseAnswer: true })
  const removing = list.remove(find(open))
  await waitUntil(list.state, ({ busy }) => busy)
  expect(await list.close()).toMatchObject({ save: { conversationId: other }, isOpenGone: true })
  await removing
  expect(chosen).toEqual([])
})

test("a lost answer to branching or starting a story doesn't create two saves, even after another try", async () => {
  const open = await begin()
  const { list, chosen } = await openList(open)
  const count = () => app.service.state.storySaves.size
  const loseAnswer = (path: string) => app.service.faults.add({ path, times: 1, loseAnswer: true })
  loseAnswer(`/story/conversations/${open}/fork`)
  await list.fork()
  expect([count(), chosen.at(-1)?.branchOfName]).toEqual([2, '存档 1'])
  loseAnswer('/story/50001/conversations')
  loseAnswer('/story/50001/saves')
  await list.startNew()
  expect([count(), chosen.length, snackSlot.get()?.text]).toEqual([3, 1, '没有收到结果，请检查网络'])
  await list.startNew()
  expect([count(), chosen.length]).toEqual([3, 2])
  await list.startNew()
  expect(count()).toBe(4)
})

test('starting a new story from a save whose own answer was lost creates another save', async () => {
  const { list } = await openList(await begin())
  app.service.faults.add({ path: '/story/50001/conversations', times: 1, loseAnswer: true })
  app.service.faults.add({ path: '/story/50001/saves', times: 1, loseAnswer: true })
  await list.startNew()
  const made = [...app.service.state.storySaves.keys()].at(-1) ?? ''
  const later = await openList(made)
  await later.list.startNew()
  expect(app.service.state.storySaves.size).toBe(3)
  expect(later.chosen[0]?.conversationId).not.toBe(made)
})

test('a refused name is filled in again at the next try, and a saved name is cleaned and shortened', async () => {
  const open = await begin()
  const { list, questions, find } = await openList(open, ' <雨夜>\n的第二条路线和很长很长的名字 ')
  app.service.faults.add({ path: '/story/conversations/*', times: 1, refuse: { code: 500, message: '忙' } })
  await list.rename(find(open))
  expect(find(open).saveName).toBe('存档 1')
  await list.rename(find(open))
  expect(questions.rename.mock.calls).toEqual([['存档 1'], [' <雨夜>\n的第二条路线和很长很长的名字 ']])
  expect(find(open).saveName).toBe('雨夜的第二条路线和很长很长的名字'.slice(0, 16))
  expect(sanitizeSaveName('👨‍👩‍👧'.repeat(20))).toBe('👨‍👩‍👧'.repeat(16))
})

test.each([
  ['2026-05-02T11:59:31', '刚刚'],
  ['2026-05-02T11:01:00', '59 分钟前'],
  ['2026-05-02T09:05:00', '今天 09:05'],
  ['2026-05-01T09:05:00', '昨天 09:05'],
  ['2026-01-09T09:05:00', '1月9日'],
  ['2025-12-31T09:05:00', '2025/12/31'],
])('the time %s is shown as "%s"', (time, text) =>
  expect(formatSaveTime(new Date(time), new Date('2026-05-02T12:00:00'))).toBe(text),
)
