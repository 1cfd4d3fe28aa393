/*
 * Tests the list of blocked users against the test service: paging, unblocking, failed requests
 * and the text of the date. `openList` creates a list whose confirmation gives a fixed answer, and
 * `blocked` reaches into the service's own data, so a test can prepare people and check what is
 * really stored. The service starts with three blocked people, which the expected totals include.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { blockedAtText } from './blockedUser'
import { createBlockedUserList } from './blockedUsers'

const app = runTestService()
beforeEach(() => snackSlot.clear())

const openList = (answer?: boolean) => createBlockedUserList(async () => answer)
/**
 * Maps the id of each blocked person to the time of the block, for the test user 20001.
 */
const blocked = () => app.service.state.people.get('20001')?.blocked ?? new Map<string, number>()

test('blocked users are loaded page by page, without duplicates', async () => {
  for (let id = 0; id < 30; id++) blocked().set(`3${id}`, id)
  const list = openList()
  await list.refresh()
  // A newly blocked user moves the last one of the first page to the second page.
  blocked().set('40', Date.now())
  // 33 people fill a first page of 20. After one more is blocked, the second page has 14, and the
  // first of them is already in the list. That leaves 20 + 13 = 33 items, while the service
  // reports a total of 34.
  await list.loadMore()
  const { items, total, hasMore } = list.state.get()
  expect([items.length, new Set(items.map(({ userId }) => userId)).size, total, hasMore]).toEqual([33, 33, 34, false])
  expect(app.service.seen.map(({ query }) => query.page)).toEqual(['0', '1'])
})

test('two taps unblock a user once, and only after a confirmation', async () => {
  const list = openList(true)
  await list.refresh()
  const [user, other] = list.state.get().items
  if (!user || !other) throw new Error('nobody is blocked')
  // Both calls are confirmed, but the second then finds the id in `unblocking` and stops, so a
  // single DELETE is sent.
  await Promise.all([list.unblock(user), list.unblock(user)])
  expect([snackSlot.get()?.text, blocked().has(user.userId)]).toEqual([`已解除对“${user.userName}”的拉黑`, false])
  expect(app.service.seen.filter(({ method }) => method === 'DELETE')).toHaveLength(1)
  expect(list.state.get()).toMatchObject({ total: 2, items: { length: 2 } })
  // A confirmation closed without an answer isn't `true`, so the two remaining people stay
  // blocked.
  await openList(undefined).unblock(other)
  expect(blocked().size).toBe(2)
})

test('unblocking a user keeps the order of the others, and the next pages skip nobody', async () => {
  for (let id = 0; id < 42; id++) blocked().set(`3${id}`, id)
  const list = openList(true)
  await list.refresh()
  await list.loadMore()
  const before = list.state.get().items
  // Of the 45 people, 40 are loaded, so index 30 lies on the second page. Removing somebody there
  // moves all later people up by one on the service, and a plain request for the next page would
  // miss one.
  const user = before[30]
  if (!user) throw new Error('nobody is blocked')
  await list.unblock(user)
  expect(list.state.get().items).toEqual(before.filter((other) => other !== user))
  while (list.state.get().hasMore) await list.loadMore()
  expect(list.state.get().items).toHaveLength(blocked().size)
})

test("a user who couldn't be unblocked stays in the list, and the error is shown", async () => {
  const list = openList(true)
  await list.refresh()
  const [user] = list.state.get().items
  if (!user) throw new Error('nobody is blocked')
  // The empty message makes the snack fall back to the text given by `unblock`.
  app.service.faults.add({ path: '/user/block', times: 1, refuse: { code: 500, message: '' } })
  await list.unblock(user)
  // The size of 0 shows that the id is released after a failure too, so the user can try again.
  expect([snackSlot.get()?.text, list.unblocking.get().size]).toEqual(['解除拉黑失败', 0])
  expect(list.state.get().items).toContain(user)
})

test('an unblocked user disappears from the list if only the answer gets lost', async () => {
  const list = openList(true)
  await list.refresh()
  const [user] = list.state.get().items
  if (!user) throw new Error('nobody is blocked')
  // The service carries out the request, but its answer never arrives.
  app.service.faults.add({ path: '/user/block', times: 1, loseAnswer: true })
  await list.unblock(user)
  expect(snackSlot.get()?.text).toBe(`已解除对“${user.userName}”的拉黑`)
  expect(list.state.get().items).not.toContain(user)
})

test('the date on which a user was blocked is shown, or that it is unknown', () => {
  // Months count from 0, so 2 is March. The cast is enough because `blockedAtText` reads no other
  // field.
  const user = { blockedAt: new Date(2025, 2, 5) } as Parameters<typeof blockedAtText>[0]
  expect([blockedAtText(user), blockedAtText({ ...user, blockedAt: undefined })]).toEqual(['2025年3月5日', '未知时间'])
})
