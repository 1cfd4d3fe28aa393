/*
 * Tests the links, home banners and unread counts of notices, the latter two against a test
 * service whose state and faults each test can change. The count tests start from `startCounts`,
 * which brings the service into a known state and loads the counts once. They then open
 * categories, change the service or delay its answers, and refresh again to see which counts
 * survive. The last test uses the shared `noticeCounts` instead, because it is about what happens
 * when the signed-in user changes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Person } from '#service/world/records'
import { runTestService } from '@/core/testKit'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { isBannerShown, parseHomeBanner } from './homeBanner'
import { createHomeBanners } from './homeBanners'
import { isJumpUsable, parseNoticeJump } from './jump'
import { createNoticeCounts, noticeCounts } from './noticeCounts'

const running = runTestService()

beforeEach(() => void vi.spyOn(console, 'debug').mockImplementation(() => {}))

test('links in notices are read from both spellings, and only open allowed pages', () => {
  expect(parseNoticeJump({ jump_type: ' route ', jump_value: ' /store ' })).toEqual({ kind: 'route', value: '/store' })
  // A null in the first spelling doesn't hide the second one, and a missing value becomes an empty
  // text.
  expect(parseNoticeJump({ jump_type: null, jumpType: 'URL' })).toEqual({ kind: 'url', value: '' })
  const isUsable = (type: string, value: string) =>
    isJumpUsable(parseNoticeJump({ jump_type: type, jump_value: value }))
  expect(isUsable('ROUTE', '/userGuide?tab=pricing')).toBe(true)
  expect(isUsable('ROUTE', '/rank?board=day')).toBe(false)
  // Every plain object inherits a property of this name, so a bare lookup in a table of pages
  // would wrongly find it.
  expect(isUsable('ROUTE', 'constructor')).toBe(false)
  expect(isUsable('URL', 'https://events.example/summer')).toBe(true)
  expect(isUsable('URL', 'javascript:alert(1)')).toBe(false)
  expect(isUsable('AGENT', '')).toBe(false)
})

test('banners for newer versions or unknown pages are left out', () => {
  const isShown = (fields: object) => isBannerShown(parseHomeBanner({ ...fields }), '1.4.0')
  // The parts of a version are compared as numbers: 10 is more than 4, although "1.10.0" sorts
  // before "1.4.0" as text.
  expect(isShown({ min_app_version: '1.10.0' })).toBe(false)
  expect(isShown({ min_app_version: '1.4' })).toBe(true)
  expect(isShown({ jump_type: 'ROUTE', jump_value: '/secret' })).toBe(false)
  // A jump of an unknown type doesn't hide the banner, unlike a known type with a page that isn't
  // allowed.
  expect(isShown({ jump_type: 'SOMETHING', jump_value: 'new' })).toBe(true)
})

test('banners stay if the service is down, and are reloaded at most once a minute', async () => {
  // The list reads this variable as its clock, so the test can move time without waiting.
  let time = 0
  const banners = createHomeBanners(() => time)
  await banners.refresh()
  const shown = banners.state.get().value
  expect(shown?.map(({ id }) => id)).toEqual(['1', '2', '3', '4'])
  expect(shown?.[0]).toMatchObject({ isUserGuideCard: true, isFeatureWishesCard: false })
  running.service.faults.add({ path: '/model/banners', loseAnswer: true })
  // One millisecond short of a minute after the first load at 0, so a reload isn't due yet.
  time = 59_999
  expect(banners.refreshIfDue()).toBe(false)
  await banners.refresh()
  // The failed reload leaves the old banners in place, and no error is set that would replace them
  // on the page.
  expect(banners.state.get()).toMatchObject({ loading: false, value: shown, error: undefined })
  // Now 119,999, exactly a minute after the failed reload, so a reload is due whichever of the two
  // loads is counted from.
  time += 60_000
  expect(banners.refreshIfDue()).toBe(true)
})

/** The person who is signed in has two new followers, three unread messages and two unread system messages. */
async function startCounts() {
  const { state } = running.service
  for (const chat of state.chats) chat.unread = 0
  // Existing followers are removed first, so that the two people added below are the only ones.
  for (const person of state.people.values()) person.follows.delete('20001')
  // Both are copies of an existing person, but each gets its own `follows` map. A shared map would
  // let a later change to one person affect the others.
  for (const id of ['1', '2'])
    state.people.set(id, { ...(state.people.get('20002') as Person), id, follows: new Map([['20001', 1]]) })
  state.chatOf('20001', '10001').unread = 3
  const prefs = createPrefs(memoryShelf())
  const counts = createNoticeCounts(prefs)
  await counts.refreshNoticeCounts()
  return { counts, prefs, state }
}

// The total keeps counting followers that were already seen. After the third one arrives it is 3,
// and the new count is 3 - 2 = 1.
test('the count of an opened notice category stays at zero until a new notice arrives', async () => {
  const { counts, state } = await startCounts()
  expect(counts.state.get()).toMatchObject({ system: 2, follows: 2, chatUnread: new Map([['10001', 3]]) })
  await Promise.all([
    counts.markNoticeCategorySeen('follows'),
    counts.markNoticeCategorySeen('system'),
    counts.markChatRead(' 10001 '),
  ])
  expect(counts.state.get()).toMatchObject({ system: 0, follows: 0, chatUnread: new Map() })
  state.people.get('20002')?.follows.set('20001', Date.now())
  await counts.refreshNoticeCounts()
  expect(counts.state.get()).toMatchObject({ system: 0, follows: 1, followsTotal: 3, chatUnread: new Map() })
})

test('notices that are opened before the first counts have loaded do not count as new', async () => {
  const { prefs } = await startCounts()
  // Uses the same stored preferences, but has loaded no counts of its own when the category is
  // opened.
  const next = createNoticeCounts(prefs)
  await next.markNoticeCategorySeen('follows')
  await next.refreshNoticeCounts()
  expect(next.state.get()).toMatchObject({ follows: 0, followsTotal: 2 })
})

test('a notice category keeps its count if the request for it fails', async () => {
  const { counts, state } = await startCounts()
  running.service.faults.add({ path: '/notice/getFollowNotice', refuse: { code: 500 } })
  // The service isn't told that the system messages were read, so their count has to stay at 2.
  running.service.faults.add({ path: '/notice/readAll', refuse: { code: 500 } })
  // Changed so that the refresh has something new to bring: the failed follower request must not
  // keep the chat count from going from 3 to 5.
  state.chatOf('20001', '10001').unread = 5
  await counts.markNoticeCategorySeen('system')
  await counts.refreshNoticeCounts()
  expect(counts.state.get()).toMatchObject({ system: 2, follows: 2, chatUnread: new Map([['10001', 5]]) })
})

test('an older answer does not restore the count of a category that was opened meanwhile', async () => {
  const { counts } = await startCounts()
  // Holds the refresh open after its system messages have been answered, which leaves time to open
  // that category in between.
  running.service.faults.add({ path: '/user/getCommentNotice', delay: 100 })
  const refresh = counts.refreshNoticeCounts()
  // One answer belongs to the refresh in `startCounts` and the other to the one under way. Marking
  // before the second answer wouldn't test an outdated count.
  await vi.waitFor(() => {
    const answered = running.service.seen.filter(({ path, status }) => path.endsWith('SystemMessageList') && status)
    expect(answered).toHaveLength(2)
  })
  await counts.markNoticeCategorySeen('system')
  await refresh
  expect(counts.state.get().system).toBe(0)
})

test('notices that a user has seen stay seen after another user was signed in', async () => {
  const { people } = running.service.state
  for (const id of ['20001', '20002']) people.get('20003')?.follows.set(id, 1)
  const look = async () => {
    await noticeCounts.refreshNoticeCounts()
    // Read before the loop below marks both categories as seen, so the result is what the user
    // would have found on arrival.
    const { likes, follows } = noticeCounts.state.get()
    for (const kind of ['likes', 'follows'] as const) await noticeCounts.markNoticeCategorySeen(kind)
    return likes + follows
  }
  // The order matters: the first user looks, then the second, who must still find new notices, and
  // then the first again, who must find none.
  expect(await look()).toBeGreaterThan(0)
  await running.signIn('20002')
  expect(await look()).toBeGreaterThan(0)
  await running.signIn('20001')
  expect(await look()).toBe(0)
})
