import { beforeEach, describe, expect, test, vi } from 'vitest'
import { giveBackFreeTurn } from '#service/shared/talk/freeTurns'
import { lengthenChat } from '#service/world/longChat'
import type { Person } from '#service/world/records'
import { tellAppState } from '@/core/appLife'
import { moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { isFailureNews } from '@/shared/paidTasks/writtenPiece'
import { aiPricing } from '@/shared/pricing'
import type { InsightFeature } from '@/shared/records/kinds'
import { toastSlot } from '@/ui/feedback/slots'
import { submitInsightTask } from './api'
import { joinStory, readInsightResult, readInsightTask } from './insight'
import { createInsightPage } from './insightPage'

// tasks age by the test's clock
const kit = runTestService({ now: () => Date.now() })
runFastClock()

// the sample data has already used the free turns
beforeEach(() => {
  const user = kit.service.state.people.get('20001') as Person
  for (const feature of ['diary', 'impression'] as const) giveBackFreeTurn(user, feature)
  for (const agentId of ['10001', '10005', '10006']) lengthenChat(kit.service.state.chatOf(user.id, agentId))
})

const TASKS = '/ai/character-insights/tasks'
const charges = () =>
  kit.service.state.people
    .get('20001')
    ?.purse.ledger('energy')
    .filter(({ change }) => change < 0)
    .map(({ change }) => change)
const orderIds = () =>
  kit.service.seen
    .filter(({ method, path }) => method === 'POST' && path === TASKS)
    .map(({ body }) => (body as { requestId: string }).requestId)

function openPage() {
  const closers: (() => void)[] = []
  return {
    alive: true,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
    close() {
      this.alive = false
      for (const close of closers) close()
    },
  }
}
const open = (
  feature: InsightFeature,
  { agentId = '10005', resultId = '', page = openPage(), confirm = async () => true } = {},
) => createInsightPage(page, { agentId, feature, resultId, confirm })
const shownId = (insight: ReturnType<typeof open>) => insight.piece.get().value?.id

test('a second page follows a running task instead of ordering another one, and both show the result', async () => {
  const insight = open('impression')
  await insight.refresh()
  expect([shownId(insight), aiPricing.get().impressionFreeAvailable]).toEqual([undefined, true])
  kit.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  await Promise.all([insight.generate(), insight.generate()])
  expect([orderIds().length, toastSlot.get()?.text]).toEqual([1, '已找到正在生成的任务'])
  expect([insight.task.get().value?.status, aiPricing.get().impressionFreeAvailable]).toEqual(['queued', false])

  // a second page, and the app in the background
  const other = open('impression')
  await other.refresh()
  await other.generate()
  tellAppState('paused')
  vi.advanceTimersByTime(15_000)
  tellAppState('resumed')
  await waitUntil(insight.piece, ({ value }) => value !== undefined)
  await waitUntil(other.piece, ({ value }) => value !== undefined)
  expect([insight.task.get().value, toastSlot.get()?.text, orderIds().length]).toEqual([null, '印象已经生成完成', 1])

  const first = shownId(insight)
  await insight.generate()
  await moveOnUntil(() => shownId(insight) !== first)
  expect([charges(), new Set(orderIds()).size]).toEqual([[-60], 2])
})

test('after a restart, the result of an unanswered order is shown, and the next tap places a new order', async () => {
  const page = openPage()
  const insight = open('diary', { page })
  await insight.refresh()
  kit.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  kit.service.faults.add({ path: `${TASKS}/current`, times: 1, refuse: { code: 500, status: 503 } })
  await insight.generate()
  expect(insight.trouble.get()).toBeDefined()
  page.close()
  await session.clearSession()
  await kit.signIn('13800000001')
  vi.advanceTimersByTime(15_000)
  const next = open('diary')
  await next.refresh()
  expect(shownId(next)).toContain('result-')
  await next.generate()
  expect(next.task.get().value).toMatchObject({ status: 'queued', energyCost: 80 })
})

test('a failed task returns the free turn, and a result that fails to load can be loaded again for free', async () => {
  const gone = open('diary', { agentId: '99999' })
  // the user taps before anything has been loaded
  await gone.generate()
  expect(aiPricing.get().diaryFreeAvailable).toBe(false)
  await moveOnUntil(() => gone.task.get().value?.status === 'failed')
  expect([aiPricing.get().diaryFreeAvailable, toastSlot.get()?.text]).toEqual([true, '日记本生成失败，请稍后重试'])

  const insight = open('diary')
  await insight.refresh()
  await insight.generate()
  kit.service.faults.add({ path: '/ai/character-insights/results/*', times: 1, refuse: { code: 500, status: 503 } })
  await moveOnUntil(() => insight.trouble.get() !== undefined)
  await insight.retry()
  expect([shownId(insight) !== undefined, insight.trouble.get(), charges()]).toEqual([true, undefined, []])

  // pulling the page down loads it as well, and so does the button that would order the next piece
  for (const read of [insight.refresh, insight.generate]) {
    const [last, paid] = [shownId(insight), charges()?.length ?? 0]
    await insight.generate()
    kit.service.faults.add({ path: '/ai/character-insights/results/*', times: 1, refuse: { code: 500, status: 503 } })
    await moveOnUntil(() => insight.trouble.get() !== undefined)
    await read()
    expect([shownId(insight) === last, insight.trouble.get(), charges()?.length]).toEqual([false, undefined, paid + 1])
  }
})

test('the reason for a refused order is shown until the page is refreshed', async () => {
  const insight = open('diary')
  await insight.refresh()
  kit.service.faults.add({ path: TASKS, times: 1, refuse: { code: 400, message: '聊得还不够' } })
  await insight.generate()
  expect(insight.trouble.get()?.text).toBe('聊得还不够')
  await insight.refresh()
  expect(insight.trouble.get()).toBeUndefined()
})

test("the user isn't offered a free turn that was used on another device", async () => {
  let isFree: boolean | undefined
  const confirm = async () => {
    isFree = aiPricing.get().impressionFreeAvailable
    return false
  }
  await kit.signIn('13800000002')
  const insight = open('impression', { confirm })
  await insight.refresh()
  await insight.generate()
  expect(isFree).toBe(true)
  lengthenChat(kit.service.state.chatOf('20021', '10001'))
  await submitInsightTask('10001', 'impression', 'from another device')
  await insight.generate()
  expect(isFree).toBe(false)
  await kit.signIn('13800000001')
})

test('the user is asked to confirm the price only after it has been loaded', async () => {
  const told: number[] = []
  const confirm = async () => told.push(aiPricing.get().diaryCost) > 0
  aiPricing.reset()
  kit.service.faults.add({ path: '/ai/pricing', times: 2, refuse: { code: 500 } })
  const insight = open('diary', { agentId: '10006', confirm })
  await insight.refresh()
  await insight.generate()
  expect([told, orderIds(), insight.trouble.get()?.text]).toEqual([[], [], '价格加载失败，请稍后重试'])
  await insight.retry()
  expect([told, orderIds().length, insight.trouble.get()]).toEqual([[80], 1, undefined])
})

test('a page that is opened for an older result shows it until a new one is generated', async () => {
  const latest = open('diary', { agentId: '10001' })
  await latest.refresh()
  const old = shownId(latest)
  await latest.generate()
  await moveOnUntil(() => shownId(latest) !== old)
  const chosen = open('diary', { agentId: '10001', resultId: ` ${old} ` })
  await chosen.refresh()
  expect(shownId(chosen)).toBe(old)
  await chosen.generate()
  await moveOnUntil(() => shownId(chosen) !== old)
  expect(shownId(chosen)).not.toBe(shownId(latest))
})

describe('the result of an unanswered order is shown without paying for a second one', () => {
  const agentId = '10001'
  const orders = () => new Set(orderIds()).size
  /** The order arrives, but its answer gets lost, and the check after it fails. */
  async function lose(insight: ReturnType<typeof open>, { looks = 1, thenWaits = 15_000 } = {}) {
    kit.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
    kit.service.faults.add({ path: `${TASKS}/current`, times: looks, refuse: { code: 500, status: 503 } })
    await insight.generate()
    expect(insight.trouble.get()).toBeDefined()
    vi.advanceTimersByTime(thenWaits)
  }

  test('on a page that was opened for an older result', async () => {
    const page = openPage()
    const latest = open('diary', { agentId, page })
    await latest.refresh()
    const old = shownId(latest)
    const before = orders()
    await lose(latest)
    page.close()
    const chosen = open('diary', { agentId, resultId: old ?? '' })
    await chosen.refresh()
    await chosen.generate()
    expect([shownId(chosen) === old, orders()]).toEqual([false, before + 1])
    await chosen.generate()
    expect([chosen.task.get().value?.status, orders()]).toEqual(['queued', before + 2])
    await moveOnUntil(() => chosen.task.get().value === null)
  })

  test('while the user is asked to confirm the next order', async () => {
    let answer = async () => true
    const insight = open('diary', { agentId, confirm: () => answer() })
    await insight.refresh()
    const old = shownId(insight)
    const before = orders()
    // the page will soon look for it by itself
    await lose(insight, { thenWaits: 0 })
    answer = async () => {
      vi.advanceTimersByTime(15_000)
      tellAppState('paused')
      tellAppState('resumed')
      await waitUntil(insight.task, ({ loading, value }) => !loading && value !== null)
      return true
    }
    await insight.retry()
    await waitUntil(insight.isReading, (isReading) => !isReading)
    expect([orders(), insight.trouble.get(), insight.task.get().value]).toEqual([before + 1, undefined, null])
    // the piece was shown, so the next tap orders a new one, even on a page that shows an older one
    const chosen = open('diary', { agentId, resultId: old ?? '' })
    await chosen.refresh()
    await chosen.generate()
    expect([chosen.task.get().value?.status, orders()]).toEqual(['queued', before + 2])
    await moveOnUntil(() => chosen.task.get().value === null)
  })

  test('when the page had loaded nothing before the order', async () => {
    const insight = open('conversationStory', { agentId })
    const before = orders()
    await lose(insight, { looks: 2 })
    await insight.refresh()
    await waitUntil(insight.isReading, (isReading) => !isReading)
    expect([shownId(insight) !== undefined, insight.trouble.get(), orders()]).toEqual([true, undefined, before + 1])
  })
})

test('reads tasks and results with missing fields, and reports only failures that are newer than the result', () => {
  const task = readInsightTask({ id: 1, status: 'running', error_message: 'null', create_time: '2024-05-01 10:20:30' })
  expect(task).toMatchObject({ status: 'running', errorMessage: '', createTime: new Date(2024, 4, 1, 10, 20, 30) })
  const result = readInsightResult({ content: { sections: 'x', rememberedMoments: ['一', '', 3] } })
  expect(result.content).toMatchObject({ sections: [], rememberedMoments: ['一', '3'] })
  const read = (content: object) => joinStory(readInsightResult({ content }).content)
  expect(read({ summary: ' 头 ', afterword: '尾', sections: [{ title: '一', content: ' ' }] })).toBe('头\n\n尾')
  expect(read({ summary: '头', sections: [{ content: '甲' }, { content: '' }, { content: '乙' }] })).toBe('甲\n\n乙')

  const failed = readInsightTask({ id: 1, status: 'FAILED', createTime: '2024-05-02' })
  const written = (createdAt: string) => readInsightResult({ createdAt })
  expect([
    isFailureNews(failed, undefined),
    isFailureNews(failed, written('2024-05-01')),
    isFailureNews(failed, written('2024-05-03')),
    isFailureNews(task, undefined),
  ]).toEqual([true, true, false, false])
})
