/*
 * Tests the square against a test service: reading cards, counting batches, hiding agents,
 * changing users and following saved agents. Tests that only need a list make their own with
 * createSquare. Those about users and saved agents use the shared `square`, because the sign-in
 * and the watcher of savedAgent act on that one.
 */
import { expect, test } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { announceSavedAgent } from '@/shared/agents'
import { fetchDiscoveryTags, type SquareQuery } from './api'
import { agentFilter, noFilter } from './filter'
import { createSquare, square } from './square'
import { parseSquareCard } from './squareCard'

const app = runTestService()

const all: Omit<SquareQuery, 'batch'> = { ...noFilter, sort: 'recommend' }
/**
 * Queries of the list requests so far, in the order in which the service got them.
 */
const asked = () => app.service.seen.filter(({ path }) => path === '/model/random-list').map(({ query }) => query)
const raw = { model_id: '7', model_name: '沈砚', avatar_url: '', background_color: '#14264A' }

test('a card only needs an id, and other missing fields get defaults', () => {
  const card = parseSquareCard({
    ...raw,
    card_type: ' live',
    tag_names: [{ name: ' 古风 ' }, { name: '古风' }, { name: '' }],
  })
  // ' live' is trimmed and put in upper case. Of the three tags one is left, as two are equal
  // after trimming and the third is empty.
  expect(card).toMatchObject({ connectCount: 0, cardType: 'LIVE', tagNames: ['古风'] })
  expect(parseSquareCard({ model_id: '7', avatar_url: null, connect_count: '3' })).toMatchObject({
    agentName: '未命名智能体',
    avatarUrl: '',
    connectCount: 3,
  })
  expect(() => parseSquareCard({ ...raw, model_id: null })).toThrow('智能体推荐数据格式异常')
})

test('each refresh requests a new batch, and further pages belong to the same batch', async () => {
  let listing = all
  const square = createSquare(() => listing)
  await square.refresh()
  await square.refresh()
  await square.refresh()
  await square.loadMore()
  listing = { ...all, sort: 'latest', gender: '男', tag: '古风', cardType: 'GROUP' }
  await square.refresh()
  // Batch 0 is left out of the query and shows up as undefined. Two more refreshes give 1 and 2,
  // loadMore keeps 2 for its second page, and the change to 'latest' sets the batch back to 0.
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

test('a hidden agent disappears at once, and comes back if the service refuses', async () => {
  const square = createSquare(() => all)
  await square.refresh()
  const ids = () => square.state.get().items.map(({ agentId }) => agentId)
  const before = ids()
  const last = before.at(-1) ?? ''
  // Refuses one event only, so hiding the same agent again further down succeeds.
  app.service.faults.add({ path: '/model/recommendation-event', refuse: { code: 500 }, times: 1 })
  const refused = square.hide(last)
  // Checked before the answer is awaited, as the card must not wait for the service.
  expect(ids()).toEqual(before.slice(0, -1))
  expect(await refused).toBe(false)
  expect(ids()).toEqual(before)

  expect(await Promise.all([square.hide(last), square.hide(last)])).toEqual([true, true])
  await square.refresh()
  expect(ids()).not.toContain(last)
  // One event is the refused one, the other comes from the pair of calls: the second call finds
  // the id in the set of unwanted agents and returns true without sending anything.
  expect(app.service.seen.filter(({ path }) => path.endsWith('-event'))).toHaveLength(2)
})

test('the hidden agents, filters and loaded cards of one user do not affect the next one', async () => {
  await square.refresh()
  agentFilter.patch({ gender: '男' })
  const [first] = square.state.get().items
  await square.hide(first?.agentId ?? '')
  await app.signIn('13800000002')
  expect([square.state.get().items, agentFilter.get()]).toEqual([[], noFilter])
  await square.refresh()
  // The set of hidden agents belongs to one square, and the new user has another.
  expect(square.state.get().items.map(({ agentId }) => agentId)).toContain(first?.agentId)
})

test('tags without a name are left out', async () => {
  // A single space would turn into an empty name when trimmed, hence the check for '' below.
  app.service.state.agents.get('10001')?.tags.push(' ')
  const tags = await fetchDiscoveryTags()
  expect(tags).toContain('古风')
  expect(tags).not.toContain('')
})

test("an agent's card is updated after a change, and disappears when the agent becomes private", async () => {
  await square.refresh()
  const [first] = square.state.get().items
  const agent = app.service.state.agents.get(first?.agentId ?? '')
  if (!agent) throw new Error('the square is empty')
  agent.name = '新的名字'
  announceSavedAgent(agent.id)
  await waitUntil(square.state, ({ items }) => items[0]?.agentName === '新的名字')
  agent.status = 'PRIVATE'
  announceSavedAgent(agent.id)
  await waitUntil(square.state, ({ items }) => items.every(({ agentId }) => agentId !== agent.id))
})
