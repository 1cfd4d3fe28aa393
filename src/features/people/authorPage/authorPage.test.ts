/*
 * Tests the author page's holders and parsers without rendering anything, against a simulated
 * service. The tests change the service's people and posts directly, inject faults by path, and
 * then compare the holders' state and the snack message. User 20001 is the viewer and 20003 the
 * visited author. All tests share one service, so those that depend on a follow set it up first.
 */
import { beforeEach, expect, test } from 'vitest'
import { countWithFlag } from '@/core/flagChanges'
import { runTestService } from '@/core/testKit'
import { loadPost } from '@/features/community/posts'
import { followChanges } from '@/shared/people/follow'
import { snackSlot } from '@/ui/feedback/slots'
import { readAuthorAgentPage } from './authorAgents'
import { readAuthorProfile } from './authorProfile'
import { createSubscription } from './subscription'
import { createUpdateRequest } from './updateRequest'
import { createVisitedAuthor } from './visitedAuthor'

const app = runTestService()
// A message left from an earlier test could otherwise satisfy or spoil a check of the snack text.
beforeEach(() => snackSlot.clear())

/**
 * Opens an author as the page would, with a stub in place of the page's close hook, and waits for
 * the profile. `shown` computes the follow flag and the number of fans the way the page does.
 */
async function visit(authorId: string) {
  const author = createVisitedAuthor({ onClose: () => () => {} }, authorId)
  await expect.poll(() => author.profile.state.get().loading).toBe(false)
  const shown = () => {
    const { value } = author.profile.state.get()
    if (!value) throw new Error('no profile')
    // A tap recorded in the follow store outranks the profile; without an entry the profile's own
    // flag counts.
    const following = followChanges.state.get().get(authorId)?.on ?? value.following
    return [following, countWithFlag(value.fanCount, value.following, following)]
  }
  return { author, shown }
}

test('unfollowing an author right after following is not undone by a late answer', async () => {
  app.service.state.people.get('20001')?.follows.delete('20003')
  const { author, shown } = await visit('20003')
  const [, fans] = shown() as [boolean, number]
  // Added after the first load, so the one delayed answer is that of the reload following the
  // first tap.
  app.service.faults.add({ path: '/user/getAuthorInfo', times: 1, delay: 150 })
  const first = author.toggleFollow(false)
  // Checked without awaiting anything: the button and the count must change at once, before the
  // service answers.
  expect(shown()).toEqual([true, fans + 1])
  // Wait for the follow request itself, not for `first`, which also waits for the delayed reload.
  // The unfollow then falls into that gap.
  await expect.poll(() => followChanges.state.get().get('20003')?.busy).toBe(false)
  const second = author.toggleFollow(true)
  await Promise.all([first, second])
  expect(shown()).toEqual([false, fans])
})

test('a refused follow restores the button and the number of fans', async () => {
  app.service.state.people.get('20001')?.follows.delete('20003')
  const { author, shown } = await visit('20003')
  const before = shown()
  app.service.faults.add({ path: '/notice/ensureFollowUser', refuse: { code: 500 } })
  await author.toggleFollow(false)
  // The pair must equal the one before the tap, so both the flag and the added fan are taken back.
  expect([shown(), snackSlot.get()?.text]).toEqual([before, '关注失败，请稍后重试'])
})

test('blocking an author also unfollows them, and the page keeps its content if reloading fails', async () => {
  const { people } = app.service.state
  // Start from a follow, otherwise the check that blocking removes it would prove nothing.
  people.get('20001')?.follows.set('20003', 1)
  const { author } = await visit('20003')
  const profile = author.profile.state.get().value
  if (!profile) throw new Error('no profile')
  // Both calls ask to block. The second finds `blocking` already true and returns, so a double tap
  // is harmless.
  await Promise.all([author.toggleBlock(profile), author.toggleBlock(profile)])
  expect(author.profile.state.get().value).toMatchObject({ blockedByViewer: true, following: false })
  expect(snackSlot.get()?.text).toBe('已拉黑该用户')
  // From here on each profile request is refused, yet unblocking must reach the service and the
  // loaded profile must stay.
  app.service.faults.add({ path: '/user/getAuthorInfo', refuse: { code: 500 } })
  await author.toggleBlock({ blockedByViewer: true })
  expect([people.get('20001')?.blocked.has('20003'), author.profile.state.get().value?.userId]).toEqual([
    false,
    '20003',
  ])
})

test("a deleted post disappears from its author's page", async () => {
  const { author } = await visit('20003')
  const shown = () => author.posts.state.get().items.map(({ postId }) => postId)
  // Needs at least two posts, so that some remain to compare after the first is gone.
  await expect.poll(() => shown().length).toBeGreaterThan(1)
  const [first = '', ...others] = shown()
  app.service.state.posts.delete(first)
  // The failed load is what reveals the deletion: the list drops the post without being reloaded.
  await expect(loadPost(first)).rejects.toThrow()
  expect(shown()).toEqual(others)
})

test('a refused subscription is undone, and two taps ask the author for an update once', async () => {
  const subscription = createSubscription('20003')
  await expect.poll(() => subscription.state.get().subscribed).toBe(false)
  // The empty message makes the holder fall back to its own failure text, which is checked next.
  app.service.faults.add({ path: '/author/subscription/subscribe', times: 1, refuse: { code: 500, message: '' } })
  await subscription.toggle()
  expect([subscription.state.get().subscribed, snackSlot.get()?.text]).toEqual([false, '订阅失败，请稍后重试'])
  // The second call must be ignored. If it ran, it would see the subscription as on and turn it
  // off again.
  await Promise.all([subscription.toggle(), subscription.toggle()])
  expect(subscription.state.get()).toEqual({ subscribed: true, busy: false })

  const request = createUpdateRequest('20003')
  await expect.poll(() => request.state.get().loading).toBe(false)
  await Promise.all([request.ask(), request.ask()])
  expect([request.state.get().requestedToday, snackSlot.get()?.text]).toEqual([true, '已经告诉 ta 了'])
  // Counts the requests that arrived, since the final state alone would look the same after two.
  expect(app.service.seen.filter(({ path }) => path === '/post/author/requestUpdate')).toHaveLength(1)
})

// The old name and avatar are still in the answer, so the test shows that the parser itself
// removes them.
test('the profile of a deleted user shows no personal data, and missing fields get defaults', () => {
  expect(
    readAuthorProfile({ author_deleted: '1', user_name: '旧名', avatar_url: 'x', equipped_title: {} }),
  ).toMatchObject({
    name: '已注销用户',
    avatarUrl: '',
    deleted: true,
    introduction: '该账号已注销，相关公开资料不再展示。',
  })
  // A blank name gets the default, 3.9 is cut to 3, the older frame field fills in for the missing
  // one, and "yes" isn't accepted as true.
  expect(
    readAuthorProfile({ user_name: ' ', fan_count: 3.9, avatar_kuang: 'moon_ribbon', is_self: 'yes' }),
  ).toMatchObject({
    name: '神秘旅客',
    fanCount: 3,
    frameKey: 'moon_ribbon',
    isSelf: false,
  })
})

// Row 1 has no `pre_status`, so status 2 becomes 5. Row 2 skips the null `records` and keeps a
// `pre_status` of 0. Row 3 is a bare array whose unusable items are dropped. Without a flag,
// `hasMore` depends on whether any agent was read.
test.each([
  [{ rows: [{ model_id: 1, status: 2 }] }, [5], true],
  [{ records: null, list: [{ model_id: 1, pre_status: 0 }], has_more: 0 }, [0], false],
  [[{ model_id: 1, status: 1 }, 'x', {}], [1], true],
  [{ records: [] }, [], false],
])("reads an author's agents from %j", (data, statuses, hasMore) => {
  const page = readAuthorAgentPage(data)
  expect([page.items.map(({ status }) => status), page.hasMore]).toEqual([statuses, hasMore])
})
