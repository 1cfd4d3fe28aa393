import { afterEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { parseChatModel } from '@/shared/models'
import { aiPricing, parseAiPricing } from '@/shared/pricing'
import { billingKey, explainBilling } from './billing'
import { chatModels, selectedModelId } from './chatModels'
import { parseLongMemoryPreference } from './chatPreferences'
import { explainContextUsage, forecastCost, groupContextSegments, measureSegments } from './contextSegments'
import { contextEstimate } from './contextUsage'
import { fittingRounds, planLongMemory } from './longMemoryPlan'
import { parseContextUsage } from './records/contextUsage'
import { longMemory, thinkingEnabled, tokenBilled } from './replyOptions'
import { moveOnUntil, openReadyChat, runFastClock, waitForAnswers, waitUntil } from './testKit'
import { formatTokenCount } from './tokenTexts'

const app = runTestService()
runFastClock()
afterEach(() => {
  for (const holder of [chatModels, selectedModelId, aiPricing]) holder.reset()
  for (const family of [longMemory, thinkingEnabled, tokenBilled, billingKey, contextEstimate]) family.clear()
})

const useModel = (source: Record<string, unknown>) => {
  const model = parseChatModel(source)
  chatModels.set([model])
  selectedModelId.set(model.id)
}

test('reads cost estimates with the field names of all versions of the service', () => {
  const usage = parseContextUsage({
    totalCharacters: '900',
    inputPricePer1k: 1.25,
    outputPricePer1m: 'abc',
    tokenBilled: 'TRUE',
    sections: [{ key: 'history', characters: 120 }, { key: 'history', tokens: 5 }, { key: 'tools', tokens: 7 }, 'x'],
  })
  expect(usage).toMatchObject({
    totalTokens: 900,
    inputPricePer1m: 1250,
    outputPricePer1m: undefined,
    tokenBilled: true,
  })
  expect(groupContextSegments(usage).map(({ tokens }) => tokens)).toEqual([0, 125, 0, 0, 0, 7])
})

test('the smallest segments of the bar keep a visible width, which is taken from the widest one', () => {
  expect(measureSegments([1, 1, 998], 100).map((width) => Math.round(width * 1000) / 1000)).toEqual([3, 3, 90])
  expect(measureSegments([], 100)).toEqual([])
})

test.each([
  [-5, '0'],
  [9999, '9999'],
  [10_000, '1 万'],
  [12_345, '1.2 万'],
  [999_999, '100 万'],
  [1_234_567, '123 万'],
])('%i tokens are written as %s', (count, text) => expect(formatTokenCount(count)).toBe(text))

test.each([
  [{ tokenBilled: true, nextCostMin: 2, nextCostMax: 5 }, '下一条大约 2~5 能量'],
  [{ tokenBilled: true, nextCostMin: 5, nextCostMax: 2 }, '下一条大约 2 能量'],
  [{ tokenBilled: true, nextCostMin: 5, nextCostMax: 7, costWaived: true }, '下一条由畅聊卡/限免覆盖，不扣能量'],
  [{ tokenBilled: true, nextCostMin: 5 }, '按量计费'],
  [{ modelUnsupported: true, nextCostMin: 5, nextCostMax: 7 }, '当前模型不支持按 token 计费'],
])('the estimate %j leads to the forecast "%s"', (usage, title) =>
  expect(forecastCost(parseContextUsage(usage)).title).toBe(title),
)

test('the context card says how many rounds of the chat are sent to the model', () => {
  const usage = parseContextUsage({ longMemory: true, historyRounds: 12, longMemoryRounds: 30, roundsLimited: true })
  expect(explainContextUsage(usage)).toContain('限制最近 30 轮，实际带了 12 轮（更早的不再发给模型）。')
  expect(explainContextUsage({ ...usage, roundsLimited: false, historyComplete: true })).toMatch(
    /不限轮数，目前全部聊天记录（12 轮）都带上了。.*可以在下方打开「限制轮数」。$/,
  )
})

test('the billing explanation contains the cost estimate only if it was made for the current settings', () => {
  useModel({ id: '4', longMemorySupported: true, billingMode: 'TOKEN' })
  longMemory.of('1').set(parseLongMemoryPreference('1:30:1'))
  expect(billingKey.of('1').get()).toBe('4|30|false')
  const usage = parseContextUsage({ tokenBilled: true, totalTokens: 20_000, nextCostMin: 3, nextCostMax: 3 })
  contextEstimate.of('1').set({ usage, loading: false, failed: false, key: '4|30|false' })
  const { paragraphs, prices } = explainBilling('1')
  expect([paragraphs.length, prices]).toEqual([5, undefined])
  expect(paragraphs[0]).toContain('（只带最近 30 轮）')
  expect(paragraphs[3]).toContain('约 2 万 token，下一条大约 3 能量')

  thinkingEnabled.of('4').set(true)
  expect([billingKey.of('1').get(), explainBilling('1').paragraphs.length]).toEqual(['4|30|true', 4])
  expect(planLongMemory('1').costLine).toBe('每条预计费用计算中…')
})

test.each([
  [{}, {}, [25, 100, 50]],
  [{ catalogModelId: 4, maxRoundsFit: 10 }, {}, [25, 25, 25]],
  [{ catalogModelId: 5, maxRoundsFit: 30 }, { staticMaxRounds: 200 }, [25, 100, 50]],
  [{}, { staticMaxRounds: 40 }, [25, 40, 40]],
])('limits the memory rounds with the estimate %j and the price list %j', (estimate, listed, range) => {
  useModel({ id: '4', longMemorySupported: true })
  aiPricing.set(parseAiPricing({ longMemoryModels: [{ catalogModelId: 4, ...listed }] }))
  contextEstimate.of('1').set({ usage: parseContextUsage(estimate), loading: false, failed: false })
  const { minimum, maximum, rounds } = planLongMemory('1')
  expect([minimum, maximum, rounds]).toEqual(range)
  longMemory.of('1').set(parseLongMemoryPreference('1:500:1'))
  expect(fittingRounds('1')).toBe(maximum)
})

test('two changes request one cost estimate, only the newest one counts, and a failed request removes it', async () => {
  const estimates = () => app.service.seen.filter(({ path }) => path === '/newChat/context-estimate')
  const chat = await openReadyChat()
  const estimate = contextEstimate.of('10001')
  await waitUntil(selectedModelId, (id) => id !== '')
  await waitUntil(estimate, ({ usage }) => usage !== undefined)
  const before = estimates().length
  selectedModelId.set('4')
  thinkingEnabled.of('4').set(true)
  await waitUntil(estimate, ({ usage }) => usage?.catalogModelId === 4)
  expect(
    estimates()
      .slice(before)
      .map(({ query }) => query),
  ).toEqual([{ model_id: '10001', type: '4', thinking_enabled: 'true' }])
  // a late answer for the old settings doesn't count
  app.service.faults.add({ path: '/newChat/context-estimate', times: 1, delay: 3000 })
  const asked = estimates().length
  chat.scheduleContextEstimate(0)
  await moveOnUntil(() => estimates().length > asked)
  selectedModelId.set('1')
  await waitUntil(estimate, ({ usage }) => usage?.catalogModelId === 1)
  await moveOnUntil(() => estimates().every(({ status }) => status === 200))
  await waitForAnswers()
  expect(estimate.get().usage?.catalogModelId).toBe(1)
  app.service.faults.add({ path: '/newChat/context-estimate', times: 1, refuse: { code: 500, message: '' } })
  chat.scheduleContextEstimate(0)
  await waitUntil(estimate, ({ failed }) => failed)
  expect(estimate.get()).toEqual({ loading: false, failed: true })
})
