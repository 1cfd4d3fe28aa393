import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { adjustLikeCount, parseAgentCard, parseCardColor } from './agentCard'
import { fetchRandomAgents, sendRecommendationEvent } from './api'
import { extractItemList, recommendationSort } from './recommendations'

const app = runTestService()

const raw = { model_id: '7', model_name: '沈砚', background_color: '#14264A' }

test('an agent card is read with defaults for missing fields, and must have an id', () => {
  expect(parseAgentCard({ ...raw, like_count: 12, card_type: 'live ' })).toEqual({
    agentId: '7',
    agentName: '沈砚',
    introduction: '',
    cardType: 'LIVE',
    tagNames: [],
    commentCount: '0',
    likeCount: '12',
    backgroundColor: '#14264aff',
    avatarUrl: undefined,
    backgroundVideoUrl: '',
    authorId: undefined,
    reviewState: undefined,
  })
  const card = parseAgentCard({
    ...raw,
    model_introduction: '<p>甲&amp;lt;乙</p>',
    tag_names: [{ name: ' 古风 ' }, { name: '' }, {}, 'x'],
  })
  expect(card).toMatchObject({ introduction: '甲<乙', tagNames: ['古风'] })
  expect(parseAgentCard({ model_id: 7 })).toMatchObject({ agentId: '7', agentName: '未命名智能体' })
  for (const id of [null, '', {}])
    expect(() => parseAgentCard({ ...raw, model_id: id })).toThrow('智能体推荐数据格式异常')
})

test.each([
  ['#14264A', '#14264aff'],
  ['8014264A', '#14264a80'],
  ['#abc', '#000abc00'],
  ['red', '#17141fff'],
])('the color %s is %s in CSS', (text, color) => expect(parseCardColor(text)).toBe(color))

test('a like changes only the count of its own card, and never below zero', () => {
  const card = parseAgentCard({ ...raw, like_count: '0' })
  expect(adjustLikeCount(card, '8', true)).toBe(card)
  expect(adjustLikeCount(card, '7', true).likeCount).toBe('1')
  expect(adjustLikeCount(card, '7', false).likeCount).toBe('0')
  const popular = parseAgentCard({ ...raw, like_count: '1.2万' })
  expect(adjustLikeCount(popular, '7', true)).toEqual(popular)
})

test('without personal recommendations, the order is neutral unless the user chose one', () => {
  const sorts = [undefined, ' ', 'recommend', 'latest', ' hot ']
  expect(sorts.map((sort) => recommendationSort(sort, false))).toEqual([
    'neutral',
    'neutral',
    'neutral',
    'latest',
    'hot',
  ])
  expect(sorts.map((sort) => recommendationSort(sort, true))).toEqual([undefined, '', 'recommend', 'latest', 'hot'])
})

test('the list is found under any of its field names', () => {
  expect(extractItemList({ items: 'x', records: [], list: null })).toEqual([])
  expect(extractItemList({ data: [] })).toBeUndefined()
})

test('a request for recommendations contains only the chosen filters', async () => {
  const { items, hasMore } = await fetchRandomAgents({ page: 1, batch: 0 })
  expect(items).toHaveLength(10)
  expect(hasMore).toBe(true)
  expect(app.service.seen.at(-1)?.query).toEqual({ page: '1', size: '10', gender: '全部', tag: '全部' })
  await devicePrefs.write('personalized_recommendation_enabled', false)
  await fetchRandomAgents({ page: 2, batch: 3, gender: '女', tag: '古风', sort: 'recommend', cardType: 'GROUP' })
  expect(app.service.seen.at(-1)?.query).toMatchObject({
    sort: 'neutral',
    recommendation_batch: '3',
    card_type: 'GROUP',
  })
  await devicePrefs.remove('personalized_recommendation_enabled')
})

test('a recommendation event needs an agent id, and returns false instead of throwing an error', async () => {
  expect(await sendRecommendationEvent('IMPRESSION', ' ')).toBe(false)
  expect(await sendRecommendationEvent('UNLIKE', ' 10001 ')).toBe(true)
  expect(await sendRecommendationEvent('UNLIKE', 'unknown')).toBe(false)
  const { items } = await fetchRandomAgents({ page: 1, batch: 0 })
  expect(items[0]?.model_id).toBe('10002')
})
