import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { agentDetails, agentLikes } from '@/shared/agents'
import { readComment } from '@/shared/comments/comment'
import { createCommentList } from '@/shared/comments/commentList'
import { newlyBlocked } from '@/shared/people/blocked'
import { createFeedController, type FeedController, type FeedState } from './feedController'

const app = runTestService()

let time = 0
beforeEach(() => {
  time = 0
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

const card = (id: string, fields: object = {}) => ({
  model_id: id,
  model_name: `智能体${id}`,
  background_color: '#14264A',
  ...fields,
})

/** The next answers of the recommendations, one for each page. */
function answerWith(...pages: { items: object[]; has_more?: boolean }[]) {
  for (const data of pages)
    app.service.faults.add({ path: '/model/random-list', times: 1, refuse: { code: 200, data } })
}

const reach = (feed: FeedController, isReached: (state: FeedState) => boolean) =>
  vi.waitFor(() => expect(isReached(feed.state.get())).toBe(true), { interval: 5 })

async function openFeed() {
  const feed = createFeedController(() => time)
  onTestFinished(feed.close)
  await reach(feed, ({ status }) => status === 'success' || status === 'failure')
  return feed
}

const requestsTo = (path: string) => app.service.seen.filter((request) => request.path === path)
const pagesAsked = () => requestsTo('/model/random-list').map(({ query }) => query.page)
const idsOf = (feed: FeedController) => feed.state.get().cards.map(({ agentId }) => agentId)

test('a new batch comes from the top, and waits for a load that is running', async () => {
  const feed = createFeedController()
  onTestFinished(feed.close)
  await feed.reloadFeed()
  await reach(feed, ({ status }) => status === 'success')
  expect(requestsTo('/model/random-list')).toHaveLength(1)
  const first = idsOf(feed)
  feed.onPageChanged(3)
  await feed.reloadFeed()
  expect(requestsTo('/model/random-list').at(-1)?.query).toMatchObject({ page: '1', recommendation_batch: '1' })
  expect(idsOf(feed)).not.toEqual(first)
  expect(feed.state.get()).toMatchObject({ currentIndex: 0, nextPage: 2 })
  await vi.waitFor(() => expect(requestsTo('/model/recommendation-event')).toHaveLength(3))
})

test('pages without anything new are skipped, three at most', async () => {
  const again = { items: [card('1'), card('2')], has_more: true }
  answerWith({ items: [card('1'), card('1'), card('2')], has_more: true }, again, again, again)
  const feed = await openFeed()
  expect(idsOf(feed)).toEqual(['1', '1', '2'])
  feed.onPageChanged(2)
  await reach(feed, ({ status, nextPage }) => status === 'success' && nextPage === 5)
  expect(pagesAsked()).toEqual(['1', '2', '3', '4'])
  expect(feed.state.get()).toMatchObject({ hasMore: false, currentIndex: 2 })
})

test('whoever is blocked leaves the cards, and the one before the eyes stays', async () => {
  const theirs = { author_id: '7' }
  answerWith({ items: [card('1', theirs), card('2'), card('3', theirs), card('4')], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  newlyBlocked.set({ userId: '7' })
  expect([idsOf(feed), feed.state.get().currentIndex]).toEqual([['2', '4'], 0])
})

test('where the service is silent, a full page means more', async () => {
  answerWith({ items: Array.from({ length: 9 }, (_, index) => card(String(index))) })
  const feed = await openFeed()
  expect(feed.state.get().hasMore).toBe(false)
})

test('swiping towards the end loads more, and the page after the last card becomes a card', async () => {
  const feed = await openFeed()
  app.service.faults.add({ path: '/model/random-list', times: 1, delay: 30 })
  feed.onPageChanged(6)
  expect(feed.state.get().status).toBe('success')
  feed.onPageChanged(7)
  expect(feed.state.get().status).toBe('loadingMore')
  feed.onPageChanged(10)
  await reach(feed, ({ status }) => status === 'success')
  expect(feed.state.get().cards).toHaveLength(20)
  expect(feed.state.get().currentIndex).toBe(10)
  const seen = () =>
    requestsTo('/model/recommendation-event').map(({ body }) => (body as { model_id: string }).model_id)
  await vi.waitFor(() => expect(seen()).toContain(idsOf(feed)[10]))
  feed.onPageChanged(17)
  expect(feed.state.get().status).toBe('success')
  time = 600
  feed.onPageChanged(18)
  expect(feed.state.get().status).toBe('loadingMore')
  await reach(feed, ({ status }) => status === 'success')
})

test('when nothing follows, the last card is shown again', async () => {
  answerWith({ items: [card('1'), card('2')], has_more: true }, { items: [], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  feed.onPageChanged(2)
  await reach(feed, ({ hasMore }) => !hasMore)
  expect(feed.state.get()).toMatchObject({ currentIndex: 1, status: 'success' })
})

test('a failure keeps the cards, and says why', async () => {
  const feed = await openFeed()
  answerWith({ items: [{ model_name: '甲' }] })
  await feed.reloadFeed()
  expect(feed.state.get().cards).toHaveLength(10)
  expect(feed.state.get()).toMatchObject({
    status: 'failure',
    errorText: expect.stringContaining('智能体推荐数据格式异常'),
  })
})

test('a refused further page waits for a tap, however much is swiped', async () => {
  const feed = await openFeed()
  app.service.faults.add({ path: '/model/random-list', refuse: { code: 500 } })
  for (const index of [7, 8, 9, 10, 9, 10]) {
    time += 1000
    feed.onPageChanged(index)
    await reach(feed, ({ status }) => status === 'failure')
  }
  expect(pagesAsked()).toEqual(['1', '2'])
})

test('a card that the service keeps returns to its place, but not into a new batch', async () => {
  const feed = await openFeed()
  const all = idsOf(feed)
  const [, second = '', third = ''] = all
  feed.onPageChanged(1)
  app.service.faults.add({ path: '/model/recommendation-event', refuse: { code: 500 } })
  const refused = feed.markNotInteresting(second)
  expect(idsOf(feed)[1]).toBe(third)
  expect(await refused).toBe(false)
  expect(idsOf(feed)).toEqual(all)
  expect(feed.state.get().currentIndex).toBe(1)

  const late = feed.markNotInteresting(second)
  feed.onPageChanged(4)
  expect(await late).toBe(false)
  expect(feed.state.get().currentIndex).toBe(5)

  app.service.faults.clear()
  app.service.faults.add({ path: '/model/recommendation-event', delay: 60, refuse: { code: 500 } })
  const slow = feed.markNotInteresting(second)
  await feed.reloadFeed()
  const newBatch = idsOf(feed)
  expect(await slow).toBe(false)
  expect(idsOf(feed)).toEqual(newBatch)
})

test('without its last card the feed shows the one before', async () => {
  answerWith({ items: [card('10001'), card('10002')], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  expect(await feed.markNotInteresting('10002')).toBe(true)
  expect(feed.state.get().currentIndex).toBe(0)
  expect(await feed.markNotInteresting('10002')).toBe(true)
  expect(
    requestsTo('/model/recommendation-event').filter(({ body }) => JSON.stringify(body).includes('UNLIKE')),
  ).toHaveLength(1)
})

test('likes count once the service has taken them, each for its own card', async () => {
  answerWith({ items: [card('10003', { like_count: '7' }), card('10002')], has_more: false })
  const feed = await openFeed()
  const likes = () => feed.state.get().cards.map(({ likeCount }) => likeCount)
  await Promise.all([feed.toggleVote('10003'), feed.toggleVote('10002'), feed.toggleVote('10003')])
  expect(likes()).toEqual(['8', '1'])
  expect(['10003', '10002'].map((id) => agentLikes.state.get().get(id)?.on)).toEqual([true, true])
  await feed.toggleVote('10003')
  expect(likes()).toEqual(['8', '1'])
  time = 500
  app.service.faults.add({ path: '/model/voteModel', times: 1, refuse: { code: 500, message: '操作太频繁' } })
  await expect(feed.toggleVote('10003')).rejects.toThrow('操作太频繁')
  expect(likes()).toEqual(['8', '1'])
  time = 1000
  await feed.toggleVote('10003')
  expect(likes()).toEqual(['7', '1'])
})

test('the heart of an agent that was liked long ago fills, and the like stays', async () => {
  answerWith({ items: [card('10001', { like_count: '7' })], has_more: false })
  const feed = await openFeed()
  const info = { model_id: '10001', vote_status: 1 }
  app.service.faults.add({ path: '/model/getModelInfo', refuse: { code: 200, data: info } })
  await feed.toggleVote('10001')
  expect([agentLikes.state.get().get('10001')?.on, feed.state.get().cards[0]?.likeCount]).toEqual([true, '7'])
  expect(requestsTo('/model/voteModel')).toHaveLength(0)
  time = 500
  await feed.toggleVote('10001')
  expect([agentLikes.state.get().get('10001')?.on, feed.state.get().cards[0]?.likeCount]).toEqual([false, '6'])
})

test('what is liked and written on the page of an agent counts on its card', async () => {
  answerWith({ items: [card('10003', { like_count: '7', comment_count: 4 }), card('10002')], has_more: false })
  const feed = await openFeed()
  await agentDetails.of('10003').refresh()
  await agentLikes.change('10003', true)
  await createCommentList({ type: 'model', id: '10003', profileType: '' }).add(readComment({ id: 1 }, 'model'))
  expect(feed.state.get().cards).toMatchObject([
    { likeCount: '8', commentCount: '5' },
    { likeCount: '0', commentCount: '0' },
  ])
})

test('a like whose answer is lost is found out, and the next tap takes it away', async () => {
  answerWith({ items: [card('10003')], has_more: false })
  const feed = await openFeed()
  const likedBy = () => app.service.state.agents.get('10003')?.likedBy.has('20001')
  app.service.faults.add({ path: '/model/voteModel', times: 1, loseAnswer: true })
  await feed.toggleVote('10003')
  expect([agentLikes.state.get().get('10003')?.on, likedBy()]).toEqual([true, true])
  time = 500
  await feed.toggleVote('10003')
  expect([agentLikes.state.get().get('10003')?.on, likedBy()]).toEqual([false, false])
})

test('following shows at once and is taken back when it fails', async () => {
  answerWith({ items: [card('1', { author_id: '20002' }), card('2', { author_id: '20002' })], has_more: false })
  const feed = await openFeed()
  const failing = feed.toggleFollowAuthor('1', 'nobody')
  expect(feed.state.get().followingIds.has('1')).toBe(true)
  await failing
  expect(feed.state.get().followingIds.size).toBe(0)
  await feed.toggleFollowAuthor('2', '20002')
  expect([...feed.state.get().followingIds]).toEqual(['2'])
})
