/*
 * Tests the follow lists against a test service: paging, overlapping unfollows, the reading of
 * records and the order of notices. The tests edit `app.service.state` to prepare data and add
 * `faults` to replace single answers, while the real fetch functions run. Follow changes and the
 * snack live outside the lists, so they are read from their own holders.
 */
import { beforeEach, expect, test } from 'vitest'
import { pagedHolder } from '@/core/pagedHolder'
import { runTestService } from '@/core/testKit'
import { followAuthor } from '@/shared/people/api'
import { followChanges } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { snackSlot } from '@/ui/feedback/slots'
import { fetchFans, fetchFollowed, fetchFollowNotices } from './api'
import type { ListedPerson } from './listedPerson'

const app = runTestService()
// The snack is shared by all tests here, so a message from one could otherwise be found by the
// next.
beforeEach(() => snackSlot.clear())

/**
 * Lets user 20001 follow the first `count` other users. The old follows are cleared first, so that
 * the length of the list is known exactly.
 */
function followMany(count: number) {
  const { people } = app.service.state
  const user = people.get('20001')
  user?.follows.clear()
  for (const id of [...people.keys()].filter((id) => id !== '20001').slice(0, count)) user?.follows.set(id, 1)
}

const openList = () => pagedHolder<ListedPerson>({ load: fetchFollowed, keyOf: ({ userId }) => userId })

// The array holds the number of items after each request. Nine users end the list at once. Ten
// fill the first page, so only a second, empty page shows the end: [10, 10].
test.each([
  [9, [9], false],
  [10, [10, 10], false],
  [13, [10, 13], false],
])('a list of %i followed users is loaded page by page', async (count, lengths, hasMore) => {
  followMany(count)
  const list = openList()
  const seen: number[] = []
  await list.refresh()
  seen.push(list.state.get().items.length)
  while (list.state.get().hasMore) {
    await list.loadMore()
    seen.push(list.state.get().items.length)
  }
  expect([seen, list.state.get().hasMore]).toEqual([lengths, hasMore])
})

test('a failed unfollow affects neither other users nor the next page', async () => {
  followMany(13)
  const list = openList()
  await list.refresh()
  const [one, other] = list.state.get().items
  if (!one || !other) throw new Error('nobody is followed')
  app.service.faults.add({ path: '/notice/unfollowUser', times: 1, refuse: { code: 500 } })
  // Not awaited yet, so that the next page, another unfollow and a second tap on the same user
  // overlap with the refused request.
  const failing = toggleFollow(one.userId, true)
  await Promise.all([list.loadMore(), toggleFollow(other.userId, true), toggleFollow(one.userId, true)])
  await failing
  const changes = followChanges.state.get()
  // `one` is followed again after the refusal, and the second tap didn't unfollow it either.
  expect([changes.get(one.userId)?.on, changes.get(other.userId)?.on]).toEqual([true, false])
  expect(list.state.get().items).toHaveLength(13)
  expect(snackSlot.get()?.text).toBe('取消关注失败，请稍后重试')
})

/**
 * With code 200 the added fault is no failure: the service answers once with `data`.
 */
const answer = (path: string, data: unknown) => app.service.faults.add({ path, times: 1, refuse: { code: 200, data } })

test('fans and follow notices are read from all field names, without data of deleted users', async () => {
  answer('/user/getFanList', [
    { user_id: 1, user_name: '小满', is_following: false, has_follow: true, title_code: 'veteran_player' },
    { user_id: 2, isFollowing: 1 },
    { user_name: '没有编号' },
    7,
  ])
  // Two of four entries remain: the one without an id and the number 7 are dropped. One true field
  // is enough for `followed`, but `isFollowing: 1` isn't the boolean true.
  const { items, hasMore } = await fetchFans(0)
  expect(items).toMatchObject([
    { userId: '1', userName: '小满', followed: true, title: { name: '老玩家' } },
    { userId: '2', userName: '神秘旅客', followed: false, title: undefined },
  ])
  expect(hasMore).toBe(false)
  answer('/notice/getFollowNotice', [
    {
      user_id: '3',
      user_name: '旧名',
      user_deleted: true,
      avatar_url: 'x',
      title_code: 'veteran_player',
      has_concern: 1,
    },
    { user_id: '4', user_name: ' 已注销用户 ' },
  ])
  // The flag makes the first user deleted despite the old name; the second is recognized by the
  // name alone, even with spaces around it.
  expect((await fetchFollowNotices()).items).toMatchObject([
    { userName: '已注销用户', deleted: true, avatarUrl: '', title: undefined, followed: false },
    { deleted: true },
  ])
  answer('/user/getFanList', null)
  await expect(fetchFans(0)).rejects.toThrow()
})

test('the newest follower is listed first', async () => {
  // Ends an existing follow, so that the one below is new.
  app.service.state.people.get('20005')?.follows.delete('20001')
  const listIds = async () => (await fetchFollowNotices()).items.map(({ userId }) => userId)
  const before = await listIds()
  await app.signIn('20005')
  await followAuthor('20001')
  await app.signIn('20001')
  expect(await listIds()).toEqual(['20005', ...before])
})
