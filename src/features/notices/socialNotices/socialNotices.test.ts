/*
 * Tests the reading of comment and like notices and the behaviour of their lists. The readers are
 * called directly with small records, while the holders load from the test service, whose `seen`
 * requests and `faults` show what was sent and make a request fail.
 */
import { expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { readCommentNotice, readNoticePage } from './commentNotice'
import { createCommentNotices } from './commentNotices'
import { createLikeNotices } from './LikeNoticesPage'
import { readLikeNotice } from './likeNotice'

const app = runTestService()

/**
 * Numbers on purpose: the places expected below hold them as strings.
 */
const ids = { target_id: 7, comment_id: 9 }

test('a notice opens its comment on the page of the agent, post or story', () => {
  const place = (record: object) => readCommentNotice({ ...ids, ...record }).place
  const comment = { initial_comment_id: '9' }
  expect(place({ type: 1 })).toEqual([
    '/agentComment',
    { model_id: '7', target_type: 'model', profile_type: 'casual', ...comment },
  ])
  // Type 3 has no usual target type, so the record must name one; case and spaces around it don't
  // matter. The type alone makes the profile "deziv".
  expect(place({ type: '3', target_type: ' Model ' })).toMatchObject(['/agentComment', { profile_type: 'deziv' }])
  expect(place({ type: 6 })).toEqual(['/communityComment', { post_id: '7', ...comment }])
  // A target type in the record wins over "article", the usual one for type 6.
  expect(place({ type: 6, target_type: 'story' })).toEqual(['/storyComment', { story_id: '7', ...comment }])
  // No place for three reasons: no target type, a deleted comment, and no comment id.
  expect([place({ type: 3 }), place({ type: 1, comment_deleted: '1' }), place({ type: 1, comment_id: '' })]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
})

test('a notice shows no content of a deleted comment and no data of a deleted user', () => {
  // No `user_deleted` field is given, so the name alone marks the account as deleted. The time has
  // ten digits and is therefore taken as seconds.
  const notice = readCommentNotice({
    type: 2,
    user_name: '已注销用户',
    avatar_url: 'a',
    title_code: 'x',
    commentDeleted: 1,
    create_time: 1_700_000_000,
  })
  expect(notice).toMatchObject({
    isReply: true,
    content: '该评论已被删除',
    person: { deleted: true, avatarUrl: '', title: undefined },
    createdAt: new Date(1_700_000_000_000),
  })
})

test('the list of notices and its end are read from all answer formats of the service', () => {
  const notices = Array.from({ length: 10 }, (_, id) => ({ id, type: 1 }))
  const more = (data: unknown, page = 1) => readNoticePage(data, page).hasMore
  // Type 9 is unknown and 3 is no record; both are dropped without losing the other ten.
  expect(readNoticePage({ result: { rows: [...notices, { type: 9 }, 3] } }, 1).items).toHaveLength(10)
  // A bare list says nothing about further pages, so ten entries mean more and nine mean the end.
  expect([more(notices), more(notices.slice(1))]).toEqual([true, false])
  // With the usual size of 10, 2 * 10 is below 25 but 3 * 10 isn't.
  expect([more({ records: notices, total: 25 }, 2), more({ records: notices, total: 25 }, 3)]).toEqual([true, false])
  // A clear `has_more` goes before the total.
  expect(more({ list: notices, has_more: '0', total: 99 })).toBe(false)
})

test("an opened notice is marked as read at once, and as unread again if that couldn't be saved", async () => {
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const notices = createCommentNotices()
  await notices.refresh()
  const read = () => notices.state.get().items[0]?.read
  const [first] = notices.state.get().items
  if (!first) throw new Error('the user has notices')
  // Refuses only the first request, so the second opening can succeed.
  app.service.faults.add({ path: '/user/readCommentNotice', times: 1, refuse: { code: 500 } })
  notices.open(first)
  // Checked without waiting, since the mark must not depend on the answer.
  expect(read()).toBe(true)
  await vi.waitFor(() => expect(read()).toBe(false))
  // `first` is the object from before the edit and still unread, so a second request goes out.
  notices.open(first)
  await vi.waitFor(() =>
    expect(app.service.seen.filter(({ path }) => path.endsWith('readCommentNotice'))).toHaveLength(2),
  )
  // The page opened both times, also when the mark couldn't be saved.
  expect(push).toHaveBeenCalledTimes(2)
  push.mockRestore()
})

test('like notices are loaded twenty at a time, and only open what still exists', async () => {
  const likes = createLikeNotices()
  await likes.refresh()
  await likes.loadMore()
  const asked = app.service.seen.filter(({ path }) => path === '/notice/getLikeNotice').map(({ query }) => query.page)
  // The second page asks for 20, the number of notices to skip, and not for 1.
  expect(asked).toEqual(['0', '20'])
  expect(readLikeNotice({ type: '4', target_type: 'Story', target_id: 5, content: '闲聊智能体' })).toMatchObject({
    content: '智能体',
    available: true,
    place: ['/storyComment', { story_id: '5' }],
  })
  expect(readLikeNotice({ type: 1, target_id: '' })).toMatchObject({ available: false, place: undefined })
})
