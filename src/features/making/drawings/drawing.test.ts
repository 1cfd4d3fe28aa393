import { expect, test, vi } from 'vitest'
import { moveOnUntil, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { energyOverview } from '@/shared/energy'
import { bannerSlot, snackSlot } from '@/ui/feedback/slots'
import { createDrawing } from './drawing'
import { imageFailureText, readImageTask } from './imageTask'

// the stand-in uses the test's clock, too
const kit = runTestService({ now: () => Date.now() })
runFastClock()

const purse = () => kit.service.state.people.get('20001')?.purse
const charges = () =>
  purse()
    ?.ledger('energy')
    .filter(({ change }) => change < 0).length
const orderIds = () =>
  kit.service.seen
    .filter(({ method, path }) => method === 'POST' && path === '/image/tasks')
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
const draw = (drawing: ReturnType<typeof createDrawing>, words: string) => drawing.draw(words, words)

test('a picture is drawn and paid for once despite a lost answer, a restart and another tap', async () => {
  const page = openPage()
  const drawing = createDrawing(page)
  await waitUntil(drawing.state, ({ value }) => value === null)
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/image/tasks', method: 'GET', times: 1, refuse: { code: 500, status: 503 } })
  await expect(draw(drawing, '银发狐耳少女')).rejects.toThrow()
  expect(drawing.state.get()).toMatchObject({ value: null, busy: undefined })

  // the picture was finished while the app was closed, and the history can't be loaded: only repeating the order finds
  // it
  page.close()
  await session.clearSession()
  await kit.signIn('13800000001')
  vi.advanceTimersByTime(15_000)
  const next = createDrawing(openPage())
  await waitUntil(next.state, ({ value }) => value === null)
  kit.service.faults.add({ path: '/image/tasks', method: 'GET', times: 1, refuse: { code: 500, status: 503 } })
  const ordered = await draw(next, (await next.takeWords()) ?? '')
  expect(ordered).toMatchObject({ task: { status: 'succeeded' } })
  expect([charges(), new Set(orderIds()).size]).toEqual([1, 1])
  // ordering the same text again creates another picture
  next.startAnew()
  await draw(next, '银发狐耳少女')
  expect([charges(), new Set(orderIds()).size]).toEqual([2, 2])
  // on a new page, before its first check
  expect(await draw(createDrawing(openPage()), '银发狐耳少女')).toMatchObject({ as: 'found' })
  expect(charges()).toBe(2)
})

test('after a lost answer, the next visit restores the description and shows the finished picture', async () => {
  const page = openPage()
  const drawing = createDrawing(page)
  await waitUntil(drawing.state, ({ value }) => value === null)
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/image/tasks', method: 'GET', times: 1, refuse: { code: 500, status: 503 } })
  await expect(draw(drawing, '雪夜的剑客')).rejects.toThrow()
  // with another text, the user doesn't pay for a second picture while the first one is being drawn
  expect([await draw(drawing, '雪夜的女剑客'), charges()]).toMatchObject([{ as: 'found' }, 1])
  page.close()
  vi.advanceTimersByTime(15_000)

  const next = createDrawing(openPage())
  expect(await next.takeWords()).toBe('雪夜的剑客')
  await waitUntil(next.state, ({ value }) => value?.status === 'succeeded' && value.prompt === '雪夜的剑客')
})

test('a picture that was finished while the user was elsewhere is shown on the next visit, but only once', async () => {
  const page = openPage()
  const drawing = createDrawing(page)
  await waitUntil(drawing.state, ({ value }) => value === null)
  await draw(drawing, '巷口的修车铺')
  page.close()
  vi.advanceTimersByTime(15_000)

  const second = openPage()
  const next = createDrawing(second)
  await waitUntil(next.state, ({ value }) => value?.status === 'succeeded' && value.prompt === '巷口的修车铺')
  second.close()
  const last = createDrawing(openPage())
  await waitUntil(last.state, ({ value }) => value === null)
})

test('a changed description is not ordered while the first order may still arrive', async () => {
  const drawing = createDrawing(openPage())
  await waitUntil(drawing.state, ({ value }) => value === null)
  const before = charges() ?? 0
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, arrivesAfter: 6000 })
  await expect(draw(drawing, '山顶的僧人')).rejects.toThrow()
  let second: Awaited<ReturnType<typeof draw>>
  void draw(drawing, '山顶的老僧').then((ordered) => {
    second = ordered
  })
  await waitForAnswers()
  await moveOnUntil(() => second !== undefined)
  expect([second, charges()]).toMatchObject([{ as: 'found', task: { prompt: '山顶的僧人' } }, before + 1])
  await drawing.showLost()
})

test('a picture that was finished despite a lost answer is shown instead of being paid for again', async () => {
  /** The answer and the check after it get lost, but the picture is drawn. */
  async function lose(words: string) {
    const page = openPage()
    const drawing = createDrawing(page)
    await waitUntil(drawing.state, ({ value }) => value === null)
    kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, loseAnswer: true })
    kit.service.faults.add({ path: '/image/tasks', method: 'GET', times: 1, refuse: { code: 500, status: 503 } })
    await expect(draw(drawing, words)).rejects.toThrow()
    vi.advanceTimersByTime(15_000)
    return { page, drawing }
  }
  const before = charges() ?? 0
  const first = await lose('灯下的书生')
  first.page.close()
  // if the user leaves before the picture was found, the next visit shows it
  const hasty = openPage()
  const looking = createDrawing(hasty).showLost()
  hasty.close()
  await looking
  // before the first check
  const next = createDrawing(openPage())
  void next.showLost()
  expect(await draw(next, '灯下的书生')).toMatchObject({ task: { status: 'succeeded' } })
  expect(charges()).toBe(before + 1)

  // the user has changed the text since
  const { drawing } = await lose('桥上的书生')
  expect([await draw(drawing, '桥上的女书生'), drawing.state.get().value?.prompt]).toEqual([undefined, '桥上的书生'])
  expect([charges(), snackSlot.get()?.text]).toEqual([before + 2, expect.stringContaining('没有再扣费')])
  drawing.startAnew()
  expect(await draw(drawing, '桥上的女书生')).toMatchObject({ as: 'new' })
})

test('a user who has left is told about a refusal, and the balance is updated after a failed drawing', async () => {
  const page = openPage()
  const drawing = createDrawing(page)
  await waitUntil(drawing.state, ({ value }) => value === null)
  kit.service.faults.add({
    path: '/image/tasks',
    method: 'POST',
    times: 1,
    refuse: { code: 400, message: '描述不合适' },
  })
  const refused = draw(drawing, '剑客')
  page.close()
  expect([await refused, bannerSlot.get()]).toMatchObject([
    undefined,
    { title: '图片没有开始生成', message: '描述不合适，内容已放回输入框' },
  ])

  const next = createDrawing(openPage())
  await waitUntil(next.state, ({ value }) => value === null)
  expect([await next.takeWords(), await next.takeWords()]).toEqual(['剑客', undefined])
  await draw(next, '会失败的剑客')
  await moveOnUntil(() => next.state.get().value?.status === 'failed')
  const energy = purse()?.energy
  await waitUntil(energyOverview.state, ({ value }) => value?.energy === energy)
  expect(await draw(next, '会失败的剑客')).toMatchObject({ as: 'new', task: { status: 'queued' } })
  await next.cancel()
  expect(next.state.get().value?.status).toBe('cancelled')

  // the task starts while the user is asked whether to cancel it
  await draw(next, '剑客')
  await moveOnUntil(() => next.state.get().value?.status === 'running')
  await expect(next.cancel()).rejects.toThrow('任务已经开始')
})

test.each([
  [
    { status: 'succeeded', energy_cost: '20', imageUrl: 'a', image_url: 'b' },
    { status: 'succeeded', energyCost: 20, imageUrl: 'a' },
  ],
  // an unknown status counts as queued
  [
    { status: ' RUNNING', energyCost: 20.7 },
    { status: 'queued', energyCost: 20 },
  ],
])('reads a drawing from %j', (object, task) => {
  expect(readImageTask({ id: 1, ...object })).toMatchObject(task)
})

test('a failed drawing shows the reason of the service, the refund, or a general message', () => {
  const fail = (fields: object) => imageFailureText(readImageTask({ id: 1, status: 'FAILED', ...fields }))
  expect([
    fail({ errorMessage: ' 画不出 ' }),
    fail({ errorMessage: 'null', energyStatus: 'refunded' }),
    fail({}),
  ]).toEqual(['画不出', '生成失败，20 能量已退回', '图片生成失败'])
})
