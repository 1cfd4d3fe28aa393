/*
 * Runs the blocked list against a test service and checks paging, retry after a failure,
 * unblocking and the date text. Expectations are made from two sides: the list's own state, and
 * the requests that the service has seen. Besides the users that a test adds, the service already
 * blocks three people for user 20001, which is why 30 added ones make 33 rows.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { blockedAtText, createBlockedUserList } from './blockedUsers'

const app = runTestService()
// The snack slot is shared by the tests, so a text left from one could satisfy the next.
beforeEach(() => snackSlot.clear())

const openList = (answer?: boolean) => createBlockedUserList({ alive: true }, async () => answer)
/**
 * Looked up anew on each call. If the person is missing, the Map returned is a throwaway one, and
 * what is written to it is lost.
 */
const blocked = () => app.service.state.people.get('20001')?.blocked ?? new Map<string, number>()
const pages = () => app.service.seen.filter(({ method }) => method === 'GET').map(({ query }) => query.page)

function blockMany(count: number) {
  for (let id = 0; id < count; id++) blocked().set(`3${id}`, id)
}

test('page after page, each user once', async () => {
  blockMany(30)
  const list = openList()
  await Promise.all([list.refresh(), list.loadMore()])
  // Somebody new pushes the last user of the first page onto the second.
  blocked().set('40', Date.now())
  // Page 1 holds 14 of the 34 entries, one of them already shown, so 20 + 13 = 33 rows. The
  // newcomer sits on page 0 and stays unseen until a refresh. The second call finds `hasMore`
  // false and sends nothing.
  await list.loadMore()
  await list.loadMore()
  const { users, total, hasMore } = list.state.get()
  expect([users.length, new Set(users.map(({ userId }) => userId)).size, total, hasMore]).toEqual([33, 33, 34, false])
  expect(pages()).toEqual(['0', '1'])
})

test('a later page that fails leaves the rows, and can be asked for again', async () => {
  blockMany(30)
  const list = openList()
  await list.refresh()
  app.service.faults.add({ path: '/user/blocked-users', times: 1, refuse: { code: 500 } })
  await list.loadMore()
  expect(list.state.get()).toMatchObject({ users: { length: 20 }, hasMore: true, loading: false })
  expect(list.state.get().loadError).toBeInstanceOf(Error)
  // The failure didn't advance the page number, so this asks for page 1 again.
  await list.loadMore()
  expect(list.state.get()).toMatchObject({ users: { length: 33 }, loadError: undefined })
})

test('unblocks once, and only after a yes', async () => {
  const list = openList(true)
  await list.refresh()
  const [user, other] = list.state.get().users
  if (!user || !other) throw new Error('nobody is blocked')
  // Both calls get their yes, but the second then finds the id marked as being unblocked and
  // stops, hence one DELETE.
  await Promise.all([list.unblock(user), list.unblock(user)])
  expect([snackSlot.get()?.text, blocked().has(user.userId)]).toEqual([`已解除对“${user.userName}”的拉黑`, false])
  expect(app.service.seen.filter(({ method }) => method === 'DELETE')).toHaveLength(1)
  expect(list.state.get()).toMatchObject({ total: 2, users: { length: 2 }, unblocking: new Set() })
  // A dismissed question answers undefined, which counts as a no, so two people stay blocked.
  await openList(undefined).unblock(other)
  expect(blocked().size).toBe(2)
})

test('the day on which somebody was blocked', () => {
  // Months count from 0 in `Date`, so 2 is March.
  const user = { blockedAt: new Date(2025, 2, 5) } as Parameters<typeof blockedAtText>[0]
  expect([blockedAtText(user), blockedAtText({ ...user, blockedAt: undefined })]).toEqual(['2025年3月5日', '未知时间'])
})
