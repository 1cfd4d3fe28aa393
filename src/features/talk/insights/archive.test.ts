/*
 * Checks the archive against the test service: polling while a task runs, loading again after a
 * failure, and reading entries with their labels. A fast clock lets tasks finish without real
 * waiting. The tests talk to the archive as the screen does, through listOf, choose and open.
 */
import { expect, test, vi } from 'vitest'
import { lengthenChat } from '#service/world/longChat'
import { moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { submitInsightTask } from './api'
import { createArchive } from './archive'
import { archiveStatusLabel, archiveTimeLabel, readArchiveEntry } from './archiveEntry'

/**
 * The arrow function looks up Date.now at each call, so the service follows the fast clock
 * although that is started only afterwards.
 */
const kit = runTestService({ now: () => Date.now() })
runFastClock()

test('the selected list of results is refreshed while a task in it is running', async () => {
  // Stands for a page that stays open and in front, so only the chosen filter decides which list
  // is polled.
  const archive = createArchive({ alive: true, isCurrent: () => true, onClose: () => () => {} })
  const all = archive.listOf('all')
  await all.refresh()
  // The service already has older pieces, so the new task is counted on top of them.
  const past = all.state.get().items.length
  // Both chats are made longer first, because a piece needs a minimum number of chat lines.
  for (const agentId of ['10001', '10002']) lengthenChat(kit.service.state.chatOf('20001', agentId))
  await submitInsightTask('10001', 'diary', 'one')
  await all.refresh()
  expect(all.state.get().items).toHaveLength(past + 1)
  // Nothing refreshes the list here, so the new status can only arrive through the archive's own
  // polling.
  await moveOnUntil(() => all.state.get().items[0]?.status === 'succeeded')

  // The failed entry is one of the older pieces. Opening it shows a message instead of another
  // page.
  const failed = all.state.get().items.find(({ status }) => status === 'failed')
  if (!failed) throw new Error('none has failed')
  await archive.open(failed)
  expect(toastSlot.get()?.text).toBe('生成失败，本次消耗已返还')

  await submitInsightTask('10002', 'diary', 'two')
  archive.choose('diary')
  const diaries = archive.listOf('diary')
  await diaries.refresh()
  await waitUntil(diaries.state, ({ items }) => items[0]?.status === 'queued')
  expect(diaries.state.get().items.every(({ feature }) => feature === 'diary')).toBe(true)
  const asked = () => kit.service.seen.filter(({ path }) => path === '/ai/generated-archives').map(({ query }) => query)
  // From here on each request must ask for diaries, which shows that the list for "all" is no
  // longer polled. The check can't pass on an empty list, as the status changes only after a
  // request.
  const before = asked().length
  await moveOnUntil(() => diaries.state.get().items[0]?.status === 'succeeded')
  expect(
    asked()
      .slice(before)
      .every((query) => query.feature_type === 'DIARY'),
  ).toBe(true)
})

test('a list that failed to load is loaded again when the user selects it again', async () => {
  const archive = createArchive({ alive: true, isCurrent: () => true, onClose: () => () => {} })
  const stories = archive.listOf('conversationStory')
  // The fault applies once, so the next load succeeds.
  kit.service.faults.add({ path: '/ai/generated-archives', times: 1, refuse: { code: 500 } })
  archive.choose('conversationStory')
  await stories.refresh()
  expect(stories.state.get().items).toEqual([])
  archive.choose('all')
  // No refresh follows: selecting the filter must start the load by itself.
  archive.choose('conversationStory')
  await waitUntil(stories.state, ({ items }) => items.length > 0)
})

test('reads an archive entry, and formats its status and time', () => {
  const now = new Date(2026, 2, 8, 10, 0)
  vi.setSystemTime(now)
  // Adds an id to the fields under test, and leaves everything else to the defaults.
  const entry = (fields: object) => readArchiveEntry({ task_id: 1, ...fields })
  expect(entry({ status: 'PENDING', featureType: 'phone_inspection' })).toMatchObject({
    status: 'queued',
    feature: 'phoneInspection',
    agentName: '智能体',
  })
  expect(archiveStatusLabel(entry({ status: 'failed', energy_status: 'refunded' }))).toBe('失败 · 已返还')
  // The first entry has a finish time, the others only a creation time. The last has no time of
  // day, which is read as midnight, and its year isn't shown.
  const times = [
    { finish_time: '2026-03-08 00:30:00' },
    { createTime: '2026-03-07 23:59' },
    { createTime: '2025-01-02' },
  ]
  expect(times.map((fields) => archiveTimeLabel(entry(fields), now))).toEqual([
    '今天 00:30',
    '昨天 23:59',
    '1月2日 00:00',
  ])
})
