/*
 * Tests the feed controller against a test service, from the first load to the card that the next
 * start begins with. A test prepares answers or faults, opens a feed, swipes by calling
 * onPageChanged, and then reads the feed's state or the requests that the service has seen. The
 * stored next card is cleared before each test, because a feed would otherwise start with it.
 * Feeds are closed when their test ends.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { agentDetails, agentLikes } from '@/shared/agents'
import { readComment } from '@/shared/comments/comment'
import { createCommentList } from '@/shared/comments/commentList'
import { newlyBlocked } from '@/shared/people/blocked'
import { nextCard } from '@/shared/recommendations/nextCard'
import { createFeedController, type FeedController, type FeedState } from './feedController'
import { likeCard } from './likeCard'

const app = runTestService()

beforeEach(async () => {
  await nextCard.keep(undefined)
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

const card = (id: string, fields: object = {}) => ({
  model_id: id,
  model_name: `智能体${id}`,
  background_color: '#14264A',
  ...fields,
})

/** Sets the next answers to requests for recommendations, one for each page. */
function answerWith(...pages: { items: object[]; has_more?: boolean }[]) {
  // Each answer is used once, so the first request gets the first page, the second request the
  // second. With code 200, `refuse` doesn't refuse anything but replaces the service's own data.
  for (const data of pages)
    app.service.faults.add({ path: '/model/random-list', times: 1, refuse: { code: 200, data } })
}

const reach = (feed: FeedController, isReached: (state: FeedState) => boolean) =>
  vi.waitFor(() => expect(isReached(feed.state.get())).toBe(true), { interval: 5 })
/**
 * Both flags count: a feed that starts with a stored card has loadingMore set while the other
 * cards are on their way.
 */
const isAtRest = ({ loading, loadingMore }: FeedState) => !loading && !loadingMore

async function openFeed() {
  const feed = createFeedController()
  onTestFinished(feed.close)
  await reach(feed, isAtRest)
  return feed
}

const requestsTo = (path: string) => app.service.seen.filter((request) => request.path === path)
const pagesAsked = () => requestsTo('/model/random-list').map(({ query }) => query.page)
const idsOf = (feed: FeedController) => feed.state.get().items.map(({ agentId }) => agentId)
const placeOf = (feed: FeedController) => feed.state.get().currentIndex

test('a new batch starts at the first card, and is not requested while cards are loading', async () => {
  const feed = createFeedController()
  onTestFinished(feed.close)
  // The controller has already begun to load by itself, so this call must not cause a second
  // request.
  await feed.reloadFeed()
  await reach(feed, isAtRest)
  expect(requestsTo('/model/random-list')).toHaveLength(1)
  const first = idsOf(feed)
  feed.onPageChanged(3)
  await feed.reloadFeed()
  expect(requestsTo('/model/random-list').at(-1)?.query).toMatchObject({ page: '1', recommendation_batch: '1' })
  expect(idsOf(feed)).not.toEqual(first)
  expect(placeOf(feed)).toBe(0)
  await vi.waitFor(() => expect(requestsTo('/model/recommendation-event')).toHaveLength(3))
})

test('the old batch stays and can load more cards if a new one fails', async () => {
  const feed = await openFeed()
  feed.onPageChanged(2)
  // The card has no id, which makes the whole answer unreadable and the reload fail.
  answerWith({ items: [{ model_name: '甲' }] })
  await feed.reloadFeed()
  expect(String(feed.state.get().error)).toContain('智能体推荐数据格式异常')
  expect([idsOf(feed).length, placeOf(feed)]).toEqual([10, 2])
  // Near the end of the 10 old cards, page 2 is requested. Its query has no batch number, just
  // like the first load, so the failed reload hasn't moved the feed to another batch.
  feed.onPageChanged(8)
  await reach(feed, ({ items }) => items.length === 20)
  expect(requestsTo('/model/random-list').at(-1)?.query).toEqual({ page: '2', size: '10', gender: '全部', tag: '全部' })
})

test("a blocked user's agents disappear from the feed, and the current card stays", async () => {
  const theirs = { author_id: '7' }
  answerWith({ items: [card('1', theirs), card('2'), card('3', theirs), card('4')], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  // Cards 1 and 3 go, and card 2 moves from index 1 to 0. The index has to follow it, or card 4
  // would be on the screen.
  newlyBlocked.set({ userId: '7' })
  expect([idsOf(feed), placeOf(feed)]).toEqual([['2', '4'], 0])
})

test("if the service doesn't say whether there is more, the feed goes on after a full page only", async () => {
  // has_more is missing in these answers. 9 cards are less than the page size of 10 and mean the
  // end, while 10 leave open whether more will come.
  for (const length of [9, 10]) {
    answerWith({ items: Array.from({ length }, (_, index) => card(String(index))) })
    const feed = await openFeed()
    expect(feed.state.get()).toMatchObject({ items: { length }, hasMore: length === 10 })
  }
})

test('swiping towards the end loads more cards, which replace the page after the last card', async () => {
  const feed = await openFeed()
  app.service.faults.add({ path: '/model/random-list', times: 1, delay: 30 })
  // Of 10 cards, index 6 has three after it and loads nothing yet; index 7 has two and starts the
  // request.
  feed.onPageChanged(6)
  expect(feed.state.get().loadingMore).toBe(false)
  feed.onPageChanged(7)
  expect(feed.state.get().loadingMore).toBe(true)
  // Index 10 is the page after the last card. Once the next cards have come, the same index holds
  // the first of them, which must then be reported as seen.
  feed.onPageChanged(10)
  expect(placeOf(feed)).toBe(10)
  await reach(feed, isAtRest)
  expect([idsOf(feed).length, placeOf(feed)]).toEqual([20, 10])
  const seen = () =>
    requestsTo('/model/recommendation-event').map(({ body }) => (body as { model_id: string }).model_id)
  await vi.waitFor(() => expect(seen()).toContain(idsOf(feed)[10]))
})

test('the last card is shown again if no more cards come', async () => {
  answerWith({ items: [card('1'), card('2')], has_more: true }, { items: [], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  // Index 2 is the page after the two cards. It vanishes when the empty answer ends the list, so
  // the index has to go back to 1.
  feed.onPageChanged(2)
  await reach(feed, ({ hasMore }) => !hasMore)
  expect(placeOf(feed)).toBe(1)
})

test('swiping does not request the next page again if the service has refused it', async () => {
  const feed = await openFeed()
  // Without `times`, the refusal stays in force, and each further attempt would add another '2' to
  // the pages asked for.
  app.service.faults.add({ path: '/model/random-list', refuse: { code: 500 } })
  for (const index of [7, 8, 9, 10, 9, 10]) {
    feed.onPageChanged(index)
    await reach(feed, ({ moreError }) => moreError !== undefined)
  }
  expect(pagesAsked()).toEqual(['1', '2'])
})

test('a hidden card comes back to its place if the service refuses, but not into a new batch', async () => {
  const feed = await openFeed()
  const all = idsOf(feed)
  const [, second = '', third = ''] = all
  feed.onPageChanged(1)
  app.service.faults.add({ path: '/model/recommendation-event', refuse: { code: 500 } })
  const refused = feed.markNotInteresting(second)
  // The answer is still open, but the list has closed up: index 1 now holds the third card.
  expect([idsOf(feed)[1], placeOf(feed)]).toEqual([third, 1])
  expect(await refused).toBe(false)
  expect([idsOf(feed), placeOf(feed)]).toEqual([all, 1])

  // if the user has swiped on, the current card stays on the screen
  const late = feed.markNotInteresting(second)
  feed.onPageChanged(4)
  expect(await late).toBe(false)
  // While the second card is hidden, index 4 holds the card that was at 5 before. When the hidden
  // card returns to index 1, the current card moves back to 5, and the index with it.
  expect(placeOf(feed)).toBe(5)

  app.service.faults.clear()
  // The answer is slow enough to arrive after the new batch has replaced the list. Putting the
  // card back then would mix two batches.
  app.service.faults.add({ path: '/model/recommendation-event', delay: 60, refuse: { code: 500 } })
  const slow = feed.markNotInteresting(second)
  await feed.reloadFeed()
  const newBatch = idsOf(feed)
  expect(await slow).toBe(false)
  expect(idsOf(feed)).toEqual(newBatch)
})

test('hiding the last card shows the one before it', async () => {
  answerWith({ items: [card('10001'), card('10002')], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  expect(await feed.markNotInteresting('10002')).toBe(true)
  expect(placeOf(feed)).toBe(0)
  // Hiding the same agent again succeeds without a request, so only one UNLIKE is counted below.
  expect(await feed.markNotInteresting('10002')).toBe(true)
  expect(
    requestsTo('/model/recommendation-event').filter(({ body }) => JSON.stringify(body).includes('UNLIKE')),
  ).toHaveLength(1)
})

test("likes and comments on an agent's page update the counts on its card", async () => {
  answerWith({ items: [card('10003', { like_count: '7', comment_count: 4 }), card('10002')], has_more: false })
  const feed = await openFeed()
  await agentDetails.of('10003').refresh()
  await agentLikes.change('10003', true)
  await createCommentList({ type: 'model', id: '10003', profileType: '' }).add(readComment({ id: 1 }, 'model'))
  // The first card goes from 7 likes to 8 and from 4 comments to 5. The second came without
  // counts, starts at 0 and must not change.
  expect(feed.state.get().items).toMatchObject([
    { likeCount: '8', commentCount: '5' },
    { likeCount: '0', commentCount: '0' },
  ])
})

test('the feed shows a full heart for agents that the user has liked before', async () => {
  // The cards in the answer say nothing about likes, so the feed has to find out by other means.
  app.service.state.agents.get('10001')?.likedBy.set('20001', 0)
  answerWith({ items: [card('10001'), card('10002')], has_more: false })
  const feed = await openFeed()
  feed.onPageChanged(1)
  const heartOf = (id: string) => agentLikes.state.get().get(id)?.on
  await vi.waitFor(() => expect([heartOf('10001'), heartOf('10002')]).toEqual([true, false]))
})

test('the app starts with the card that would have come next, updates it, and adds new cards after it', async () => {
  for (const liked of app.service.state.agents.values()) liked.likedBy.set('20001', 0)
  const before = await openFeed()
  before.onPageChanged(1)
  const heartOf = (id = '') => agentLikes.state.get().get(id)?.on
  // The third card follows the current one and is the one to be kept. Its like must be known
  // before the feed closes, because the next start is expected to fill the heart while the list is
  // still loading.
  await vi.waitFor(async () => expect(heartOf(idsOf(before)[2])).toBe(true))
  before.close()

  const [, , nextId = ''] = idsOf(before)
  const agent = app.service.state.agents.get(nextId)
  if (!agent) throw new Error('no such agent')
  // Changed after the feed has closed, so the stored card can't contain this number. Seeing it
  // later proves that the card was updated.
  agent.likes = 4321
  // simulates another start, which reads what the device has stored
  await session.clearSession()
  await app.signIn('13800000001')
  // Leaves time to see the stored card alone before the others arrive.
  app.service.faults.add({ path: '/model/random-list', times: 1, delay: 100 })
  const feed = createFeedController()
  onTestFinished(feed.close)
  await reach(feed, ({ items }) => items.length === 1)
  expect([idsOf(feed), feed.state.get().loadingMore]).toEqual([[nextId], true])
  expect(heartOf(nextId)).toBe(true)
  await reach(feed, ({ items }) => items.length === 10 && items[0]?.likeCount === '4321')
  // The stored card stays first and must not appear a second time among the new cards.
  expect(idsOf(feed)).toEqual([nextId, ...idsOf(before).filter((id) => id !== nextId)].slice(0, 10))
})

test('a like fills the heart at once and counts once, even while the stored first card is being updated', async () => {
  await nextCard.keep(card('10003', { like_count: '7' }))
  // Holds back the agent's details, so that the tap comes while the stored card is still being
  // updated.
  app.service.faults.add({ path: '/model/getModelInfo', delay: 100 })
  const feed = await openFeed()
  const tap = likeCard('10003')
  expect(agentLikes.state.get().get('10003')?.on).toBe(true)
  await tap
  await agentDetails.of('10003').refresh()
  const { liked, likeCount } = agentDetails.of('10003').state.get().value ?? {}
  // Compares the card with the count in the refreshed details, so a like that was added twice
  // would show.
  expect([liked, feed.state.get().items[0]?.likeCount]).toEqual([true, String(likeCount)])
})

test('the stored first card is removed if its agent is gone, and stays if there is no network', async () => {
  await nextCard.keep(card('99'))
  const feed = await openFeed()
  await reach(feed, ({ items }) => items.length === 10 && items.every(({ agentId }) => agentId !== '99'))

  await nextCard.keep(card('99'))
  // Loses the answers to all requests below /model/, as without a network. Above, the service did
  // answer but has no agent 99; here nothing proves that the agent is gone, so the card must stay.
  app.service.faults.add({ path: '/model/*', loseAnswer: true })
  const alone = await openFeed()
  expect([idsOf(alone), alone.state.get().moreError !== undefined]).toEqual([['99'], true])
  // the page after the card still shows the error, and the next start has the card again
  alone.onPageChanged(1)
  await alone.reloadFeed()
  await reach(alone, ({ moreError }) => moreError !== undefined)
  expect([idsOf(alone), placeOf(alone)]).toEqual([['99'], 1])
  alone.onPageChanged(0)
  // Allows time for a late write to the store, which would otherwise go unnoticed.
  await new Promise((done) => setTimeout(done, 500))
  expect((await nextCard.read())?.model_id).toBe('99')
})
