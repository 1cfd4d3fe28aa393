/*
 * Tests the square's list, its card parser and the tag request against the test service. The tests
 * that load build their own square with createSquare, so counters and hidden ids don't carry over
 * from one to the next. They then check both the state of the square and the requests the service
 * has seen, with faults added to delay or refuse single answers.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchDiscoveryTags, noFilter, type SquareSort } from './filter'
import { createSquare } from './square'
import { parseSquareCard } from './squareCard'

const app = runTestService()

const all = { ...noFilter, sort: 'recommend' as SquareSort }
/**
 * The queries of the agent requests so far, oldest first; their values are compared as strings.
 */
const asked = () => app.service.seen.filter(({ path }) => path === '/model/random-list').map(({ query }) => query)
const raw = { model_id: '7', model_name: '沈砚', avatar_url: '', background_color: '#14264A' }

/** Answers the next requests for agents with these ids, whatever was asked. */
function answerWith(...pages: string[][]) {
  const { service } = app
  const agents = [...service.state.agents.values()]
  // The service's agents are replaced as a whole. The new map keys combine page and place, such as
  // '1:0', so the same id can appear on several pages, which keys made from ids would not allow.
  service.state.agents.clear()
  for (const [page, ids] of pages.entries())
    for (const [place, id] of ids.entries()) {
      // Borrows the remaining fields from the agent that stood at this place, so a page can't be
      // longer than the number of agents the service had.
      const agent = { ...agents[place], id } as (typeof agents)[number]
      service.state.agents.set(`${page}:${place}`, agent)
    }
}

test('a card without what every card has makes the page unreadable', () => {
  const card = parseSquareCard({
    ...raw,
    card_type: ' live',
    tag_names: [{ name: ' 古风 ' }, { name: '古风' }, { name: '' }],
  })
  // One card covers the lenient side: a missing count becomes 0, ' live' is trimmed and put in
  // capitals, and of three tags the duplicate and the empty one go.
  expect(card).toMatchObject({ connectCount: 0, cardType: 'LIVE', tagNames: ['古风'] })
  for (const broken of [{ background_color: null }, { avatar_url: null }, { connect_count: '3' }])
    expect(() => parseSquareCard({ ...raw, ...broken })).toThrow('智能体推荐数据格式异常')
})

test('each new recommendation is a new batch, and its further pages belong to it', async () => {
  const square = createSquare()
  await square.refresh(all)
  await square.refresh(all)
  await square.refresh(all)
  await square.loadMore(all)
  await square.refresh({ ...all, sort: 'latest', gender: '男', tag: '古风', cardType: 'GROUP' })
  // The first refresh has no batch, the next two are batches 1 and 2, and page 2 stays in batch 2.
  // The order 'latest' has no batch again.
  const batches = asked().map((query) => [query.page, query.recommendation_batch])
  expect(batches).toEqual([
    ['1', undefined],
    ['1', '1'],
    ['1', '2'],
    ['2', '2'],
    ['1', undefined],
  ])
  expect(asked()[0]).toMatchObject({ gender: '全部', tag: '全部', size: '10' })
  expect(asked().at(-1)).toMatchObject({ gender: '男', tag: '古风', card_type: 'GROUP', sort: 'latest' })
})

test('a new filter wins over a further page that is still on its way', async () => {
  const square = createSquare()
  await square.refresh(all)
  // The delay holds for one request, which is the further page, as it is asked for first. Its
  // answer therefore comes after the new filter has taken over and must change neither the cards
  // nor the page.
  app.service.faults.add({ path: '/model/random-list', delay: 60, times: 1 })
  const late = square.loadMore(all)
  await square.refresh({ ...all, cardType: 'LIVE' })
  await late
  const { items, loadingMore, page } = square.state.get()
  expect(items.map(({ cardType }) => cardType)).toEqual(['LIVE', 'LIVE'])
  expect([loadingMore, page]).toEqual([false, 1])
})

test('a further page without anything new leads on to the next, three at the most', async () => {
  const square = createSquare()
  const same = Array.from({ length: 10 }, (_, place) => `a${place}`)
  // Page 1 gives ten cards. The first loadMore passes pages 2 and 3, which repeat them, and stops
  // at page 4 with 'new', making 11. The second one tries 5, 6 and 7 in vain and gives up, so
  // seven requests are made in all.
  answerWith(same, same, same, ['new', ...same.slice(1)], same, same, same, same, same)
  await square.refresh(all)
  await square.loadMore(all)
  expect(square.state.get()).toMatchObject({ page: 4, hasMore: true, items: { length: 11 } })
  await square.loadMore(all)
  expect(square.state.get()).toMatchObject({ page: 7, items: { length: 11 } })
  expect(asked()).toHaveLength(7)
})

test('a failed refresh keeps the cards', async () => {
  const square = createSquare()
  await square.refresh(all)
  const { items } = square.state.get()
  app.service.faults.add({ path: '/model/random-list', refuse: { code: 500, message: '太忙了' }, times: 1 })
  await square.refresh(all)
  expect(square.state.get()).toMatchObject({ status: 'error', errorText: '太忙了', items })
})

test('an unwanted agent is gone at once and returns when the service refuses', async () => {
  const square = createSquare()
  await square.refresh(all)
  const ids = () => square.state.get().items.map(({ modelId }) => modelId)
  const before = ids()
  const last = before.at(-1) ?? ''
  app.service.faults.add({ path: '/model/recommendation-event', refuse: { code: 500 }, times: 1 })
  // Not awaited yet, so the next line proves that the card is gone before the service has
  // answered.
  const refused = square.hide(last)
  expect(ids()).toEqual(before.slice(0, -1))
  expect(await refused).toBe(false)
  expect(ids()).toEqual(before)

  // The second call finds no card and answers true without a request. Together with the refused
  // one that makes two events, as counted below.
  expect(await Promise.all([square.hide(last), square.hide(last)])).toEqual([true, true])
  await square.refresh(all)
  expect(ids()).not.toContain(last)
  expect(app.service.seen.filter(({ path }) => path.endsWith('-event'))).toHaveLength(2)
})

test('tags without a name are left out', async () => {
  // A blank tag is put into the service's data first, so the test doesn't pass merely because
  // there was none.
  app.service.state.agents.get('10001')?.tags.push(' ')
  const tags = await fetchDiscoveryTags()
  expect(tags).toContain('古风')
  expect(tags).not.toContain('')
})
