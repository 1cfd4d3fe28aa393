import { expect, test, vi } from 'vitest'
import { moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createVideoMaker } from './videoMaker'
import { addMotion, readVideoTask } from './videoTask'

// the stand-in uses the test's clock, too
const kit = runTestService({ now: () => Date.now() })
runFastClock()

const PICTURE = 'https://pictures.example/one.jpg'
const openPage = () => ({ alive: true, onClose: () => () => {} })
const open = (picture = PICTURE) => createVideoMaker(openPage(), picture)
const purse = () => kit.service.state.people.get('20001')?.purse
const charges = () =>
  purse()
    ?.ledger('copper')
    .filter(({ change }) => change < 0).length
const chosen = (maker: ReturnType<typeof open>) =>
  maker.clips.get().value?.find(({ id }) => id === maker.chosenId.get())

test('a clip is paid for once and saved once, even if the answers get lost', async () => {
  const maker = open()
  await waitUntil(maker.price, ({ value }) => value !== undefined)
  kit.service.faults.add({ path: '/creator/video/submit', times: 1, loseAnswer: true })
  await Promise.all([maker.submit(), maker.submit()])
  expect([chosen(maker)?.status, charges()]).toEqual(['queued', 1])
  expect(maker.price.get().value).toEqual({ cost: 120, coins: 140 })
  await moveOnUntil(() => chosen(maker)?.status === 'succeeded')

  const clip = chosen(maker)
  if (!clip) throw new Error('no clip')
  kit.service.faults.add({ path: '/creator/video/save', times: 1, loseAnswer: true })
  await Promise.all([maker.save(clip), maker.save(clip)])
  expect([chosen(maker)?.isSaved, kit.service.seen.filter(({ path }) => path.endsWith('/save')).length]).toEqual([
    true,
    1,
  ])

  // ordering the same picture and text again creates another clip
  maker.startAnew()
  maker.picture.set(PICTURE)
  await maker.submit()
  expect([charges(), chosen(maker)?.status]).toEqual([2, 'queued'])
})

test('the form keeps its text and picture while another clip is shown, and after its clip has failed', async () => {
  const maker = open()
  await waitUntil(maker.clips, ({ value = [] }) => value.length > 0)
  const content = () => [maker.prompt.get(), maker.picture.state.get().url]
  const [old] = maker.clips.get().value ?? []
  maker.describe('会失败的挥手')
  if (old) maker.choose(old)
  maker.startAnew()
  expect([maker.chosenId.get(), ...content()]).toEqual([undefined, '会失败的挥手', PICTURE])
  await maker.submit()
  await moveOnUntil(() => chosen(maker)?.status === 'failed')
  maker.startAnew()
  expect(content()).toEqual(['会失败的挥手', PICTURE])
  maker.describe('挥手')
  await maker.submit()
  maker.startAnew()
  expect(content()).toEqual(['', ''])
})

test('a failed clip is refunded, and the user is told if there are too few coins for another one', async () => {
  const maker = open()
  maker.describe('会失败的挥手')
  // the balance isn't known yet, which doesn't count as too few coins
  await maker.submit()
  await moveOnUntil(() => chosen(maker)?.status === 'failed')
  await waitUntil(maker.price, ({ value, loading }) => value?.coins === 260 && !loading)
  purse()?.book('copper', -200, '买了别的')
  await maker.refresh()
  await maker.submit()
  expect([snackSlot.get()?.text, charges()]).toEqual(['铜币不足，本次需要 120 铜币', 2])
})

test('the description of a clip that was not created is restored together with its picture', async () => {
  const maker = open()
  await waitUntil(maker.clips, ({ value }) => value !== undefined)
  maker.describe('低头笑')
  // text that wasn't sent comes back with this picture, but not with others
  expect([open().prompt.get(), open('').prompt.get()]).toEqual(['低头笑', ''])
  kit.service.faults.add({ path: '/creator/video/submit', times: 1, refuse: { code: 400, message: '看不清脸' } })
  await maker.submit()
  expect(snackSlot.get()?.text).toBe('看不清脸')
  // the text comes back with the same picture, and on a page that opens without one
  expect(open().prompt.get()).toBe('低头笑')
  const next = open('')
  await waitUntil(next.prompt, Boolean)
  expect([next.prompt.get(), next.picture.state.get().url]).toEqual(['低头笑', PICTURE])
  // otherwise, the texts would affect the next test
  for (const maker of [next, open()]) maker.describe('')
})

test('the chosen picture and the description are restored until the clip is ordered', async () => {
  const maker = open('')
  await waitUntil(maker.clips, ({ value }) => value !== undefined)
  maker.takeDrawing(PICTURE)
  maker.describe('抬头')
  const next = open('')
  expect([next.picture.state.get().url, next.prompt.get()]).toEqual([PICTURE, '抬头'])
  await next.submit()
  const last = open('')
  expect([last.picture.state.get().url, last.prompt.get()]).toEqual(['', ''])
})

test('a clip that was created despite a lost answer is shown on the next visit, with an empty description', async () => {
  const maker = open()
  await waitUntil(maker.clips, ({ value }) => value !== undefined)
  maker.describe('回头')
  kit.service.faults.add({ path: '/creator/video/submit', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/creator/video/history', times: 1, refuse: { code: 500, status: 503 } })
  expect(await maker.submit()).toBe(false)
  expect(maker.chosenId.get()).toBeUndefined()
  const next = open('')
  await waitUntil(next.chosenId, Boolean)
  expect([chosen(next)?.sourceUrl, next.prompt.get(), charges()]).toEqual([PICTURE, '', 1])
})

test('a clip that has appeared in the list after a lost answer is not paid for again', async () => {
  const loseOrder = async (maker: ReturnType<typeof open>) => {
    kit.service.faults.add({ path: '/creator/video/submit', times: 1, loseAnswer: true })
    kit.service.faults.add({ path: '/creator/video/history', times: 1, refuse: { code: 500, status: 503 } })
    await maker.submit()
    expect(maker.chosenId.get()).toBeUndefined()
  }
  purse()?.book('copper', 2000, '充值')
  const maker = open()
  await waitUntil(maker.clips, ({ value }) => value !== undefined)
  const before = charges() ?? 0
  maker.describe('眨眼')
  await loseOrder(maker)
  vi.advanceTimersByTime(60_000)
  // like a pull to refresh, or a return to the app
  await maker.refresh()
  expect(maker.clips.get().value?.[0]?.status).toBe('succeeded')
  await maker.submit()
  expect([chosen(maker)?.status, charges()]).toEqual(['succeeded', before + 1])

  // the same goes if the text was changed since
  maker.startAnew()
  maker.picture.set(PICTURE)
  maker.describe('挥手')
  await loseOrder(maker)
  maker.describe('挥挥手')
  await maker.submit()
  expect([maker.prompt.get(), charges()]).toEqual(['挥挥手', before + 2])
  expect(snackSlot.get()?.text).toContain('没有再扣费')
  await maker.submit()
  expect([chosen(maker)?.status, charges()]).toEqual(['queued', before + 3])
})

test('the balance is updated after a refusal, and before the user is told that it is too low', async () => {
  const maker = open()
  await waitUntil(maker.price, ({ value }) => value !== undefined)
  const coins = purse()?.copper ?? 0
  purse()?.book('copper', -coins, '买了别的')
  await maker.submit()
  await waitUntil(maker.price, ({ value, loading }) => value?.coins === 0 && !loading)
  purse()?.book('copper', 500, '充值')
  await maker.submit()
  expect(chosen(maker)?.status).toBe('queued')
})

test('a motion is added to the description only once and if it fits, and clips are read from records', () => {
  expect([addMotion(' 转头 ', '转头'), addMotion('转头', '挥手'), addMotion('x'.repeat(298), '挥手')]).toEqual([
    '转头',
    '转头，挥手',
    'x'.repeat(298),
  ])
  const read = (fields: object) => readVideoTask({ task_id: 1, ...fields })
  expect(read({ status: 'PENDING', source_image_url: 'a' })).toMatchObject({ status: 'queued', coverUrl: 'a' })
  expect(read({ status: 'CANCELED', cover_url: '', source_image_url: 'a', saved: 'true' })).toMatchObject({
    status: 'cancelled',
    coverUrl: '',
    isSaved: false,
  })
})
