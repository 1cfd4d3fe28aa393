import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiException, RequestFailure } from '@/core/api'
import { askPatiently, isRunning } from './askPatiently'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

interface Line {
  readonly id: string
  readonly signal: AbortSignal
  answer(text: string): void
  fail(error: unknown): void
}

/** A service whose connections stay silent until the test answers. */
function silentService() {
  const lines: Line[] = []
  const send = (id: string, signal = new AbortController().signal) =>
    askPatiently(
      id,
      signal,
      (line) =>
        new Promise<string>((answer, fail) => {
          line.addEventListener('abort', () => fail(new RequestFailure('cancelled')))
          lines.push({ id, signal: line, answer, fail })
        }),
    )
  const open = () => lines.filter(({ signal }) => !signal.aborted).map(({ id }) => id)
  return { lines, send, open }
}

const refusal = new ApiException('能量不足', 40201)

test.each<[string, (first: Line, second: Line) => void, unknown]>([
  ['the late answer of the first one', (first) => first.answer('晚安'), '晚安'],
  ['the answer of the second one', (_, second) => second.answer('晚安'), '晚安'],
  [
    'a refusal, even if the other one fails',
    (first, second) => [first.fail(new RequestFailure('connection')), second.fail(refusal)],
    refusal,
  ],
  [
    'an error if both fail',
    (first, second) => [first.fail(new Error()), second.fail(new RequestFailure('timeout'))],
    new RequestFailure('timeout'),
  ],
])('with two open requests, the result is %s, and both are closed', async (_, act, outcome) => {
  const { lines, send, open } = silentService()
  const sent = send('one').catch((error) => error)
  await vi.advanceTimersByTimeAsync(41_000)
  const [first, second] = lines
  expect([open(), isRunning({ id: 'one' })]).toEqual([['one', 'one'], true])
  if (first && second) act(first, second)
  expect(await sent).toEqual(outcome)
  expect([open(), isRunning({ id: 'one' }), vi.getTimerCount()]).toEqual([[], false, 0])
})

test('requests that hang never use all six connections of the browser', async () => {
  const { send, open } = silentService()
  const page = new AbortController()
  const sent = ['one', 'two', 'three', 'four'].map((id) => send(id, page.signal).catch(() => id))
  for (let minutes = 0; minutes < 4; minutes++) {
    await vi.advanceTimersByTimeAsync(60_000)
    expect(new Set(open()).size).toBe(4)
    expect(open().length).toBeLessThan(6)
  }
  page.abort()
  await Promise.all(sent)
  expect(open()).toEqual([])
})
