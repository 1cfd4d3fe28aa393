/*
 * Tests how the answers about an agent's safety check are parsed, labelled and followed until
 * there is an outcome. The parsing tests pass plain objects, while the others run `followReview`
 * or `checkReviewAfterCreate` against the test service or a replaced `fetch`. Progress is shared
 * between calls for the same agent, and these tests reuse the id 10001, so a followed check has to
 * reach an outcome or time out before the next call starts afresh.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { serviceTime, updateServerClock } from '@/core/signing'
import { runTestService } from '@/core/testKit'
import { checkReviewAfterCreate } from '.'
import { commandReviewStates, parseContentReviewStatus, reviewRows, sectionLabel } from './contentReview'
import { followReview, recallAppeal } from './reviewProgress'

const kit = runTestService()
// This also runs after a failed test, so fake timers don't leak into the next one.
afterEach(() => void vi.useRealTimers())

/**
 * The cast holds because parsing returns undefined only for data that isn't an object.
 */
const statusOf = (answer: object) =>
  parseContentReviewStatus(answer) as NonNullable<ReturnType<typeof parseContentReviewStatus>>

test('the review status is read from all versions of the service', () => {
  // The unreadable `can_chat` is passed over in favour of `canChat`; the default would have been
  // true. The deadline has ten digits, so it is multiplied by 1000.
  expect(statusOf({ reason: ' null ', can_chat: 'maybe', canChat: false, deadline_at: 1_800_000_000 })).toMatchObject({
    reason: '',
    canChat: false,
    canAppeal: false,
    deadlineAt: new Date(1_800_000_000_000),
  })
  expect(statusOf({ deadlineAt: 1_800_000_000_000 }).deadlineAt).toEqual(new Date(1_800_000_000_000))
  // Only the first item remains: its state is read from text, the second has passed, and 'x' is no
  // object.
  const side_items = [{ kind: 'command', key: '1', state: '2' }, { kind: 'COMMAND', key: '2', state: 1 }, 'x']
  expect([...commandReviewStates(statusOf({ side_items }))]).toEqual([['1', 2]])
  expect(parseContentReviewStatus([])).toBeUndefined()
})

test('a rejection lists the rejected sections, or else those that have a reason', () => {
  const reasons = (answer: object) => reviewRows(statusOf(answer)).map(({ section, reason }) => `${section}:${reason}`)
  const sections = [
    { section: 'NAME', decision: 'reject' },
    { section: 'TAGS', reason: '太多' },
  ]
  // The decision counts in lower case, too. TAGS has a reason but no rejection, so it is left out
  // as long as another section is rejected.
  expect(reasons({ sections })).toEqual(['NAME:'])
  expect(reasons({ sections: sections.slice(1), side_items: [{ kind: 'edge', state: 2 }] })).toEqual([
    'TAGS:太多',
    '关系网连线:该项已停用',
  ])
  // Only the part before the first "#", ":" or space is looked up, so " Poke it" becomes POKE.
  // Unknown text is kept, and blank text gets a general label.
  expect(['world_book#2', ' Poke it', '别的', ' '].map(sectionLabel)).toEqual(['世界书', '戳一戳文案', '别的', '内容'])
})

test.each([
  [{ state: 1 }, 'passed'],
  [{ state: 3 }, 'manual'],
  [{ state: 3, manual_reason: 'appeal' }, 'appealed'],
  [{ state: 0, deadline_at: 1_000 }, 'timeout'],
  [{}, 'unavailable'],
])('the known status %j is shown as "%s" without a request', (answer, phase) => {
  // A given status is applied instead of asking. The deadline of 1000 seconds after the epoch has
  // long passed, hence the timeout.
  const progress = followReview({ agentId: '10001' }, statusOf(answer))
  expect(progress.state.get().phase).toBe(phase)
  expect(kit.service.seen).toEqual([])
})

test('the review status is requested until it is decided or times out, despite lost connections', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  // The lost connection and the running state each lead to another request two seconds later, so
  // the third answer decides.
  const answers: unknown[] = [new TypeError('lost'), { state: 0 }, { state: 1 }]
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    const next = answers.shift() ?? { state: 0 }
    if (next instanceof Error) throw next
    return Response.json({ code: 200, data: next })
  })
  const progress = followReview({ agentId: '10001' })
  await vi.advanceTimersByTimeAsync(100)
  expect(progress.state.get().phase).toBe('reviewing')
  await vi.advanceTimersByTimeAsync(60_000)
  expect([progress.state.get().phase, fetch.mock.calls.length]).toEqual(['passed', 3])
  // The earlier check has passed, so this starts a new one. The second call joins it because it is
  // still open.
  const endless = followReview({ agentId: '10001' })
  expect(followReview({ agentId: '10001' })).toBe(endless)
  // These answers have no deadline, so the limit is 120 seconds after the start.
  await vi.advanceTimersByTimeAsync(300_000)
  expect(endless.state.get().phase).toBe('timeout')
  fetch.mockRestore()
})

test('the deadline uses the time of the service, and a lost answer does not undo a decision', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  updateServerClock(new Date(Date.now() - 3_600_000).toUTCString())
  const fetch = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('lost'))
  const { state } = followReview({ agentId: '10001' })
  // By the device's clock this deadline passed 59 minutes ago. The phase stays "reviewing" only
  // because the service's time is compared.
  followReview({ agentId: '10001' }, statusOf({ state: 0, deadline_at: serviceTime() + 60_000 }))
  expect(state.get().phase).toBe('reviewing')
  // The first request is still pending here. When it fails, the phase is already decided and stays
  // as it is.
  followReview({ agentId: '10001' }, statusOf({ state: 2 }))
  await vi.advanceTimersByTimeAsync(100)
  expect([state.get().phase, fetch.mock.calls.length]).toEqual(['rejected', 1])
  fetch.mockRestore()
  updateServerClock(new Date().toUTCString())
})

test('a failed appeal keeps its text, and a successful one changes the status at once', async () => {
  const agent = kit.service.state.agents.get('10001')
  if (agent) agent.safetyState = 2
  const progress = followReview({ agentId: '10001' })
  await vi.waitFor(() => expect(progress.state.get()).toMatchObject({ phase: 'rejected', status: { canAppeal: true } }))
  kit.service.faults.add({ path: '/agent/content-review/appeal', times: 1, refuse: { code: 500 } })
  await progress.appeal('那不是联系方式')
  expect([progress.state.get().phase, recallAppeal('10001')]).toEqual(['rejected', '那不是联系方式'])
  // Here the appeal counts as sent despite the lost answer, because a status request can confirm
  // that the state is now 3.
  kit.service.faults.add({ path: '/agent/content-review/appeal', times: 1, loseAnswer: true })
  await progress.appeal('那不是联系方式')
  expect([progress.state.get().phase, recallAppeal('10001')]).toEqual(['appealed', ''])
})

test('a review status that cannot be loaded after saving does not stop the user', async () => {
  // The missing endpoint yields no status, so the function returns before it would open a sheet.
  kit.service.faults.add({ path: '/agent/content-review/status', refuse: { code: 404, status: 404 } })
  expect(await checkReviewAfterCreate({ isCurrent: () => true }, { agentId: '10001' })).toBeUndefined()
})
