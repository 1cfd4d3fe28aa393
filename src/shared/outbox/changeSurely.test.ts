import { expect, test, vi } from 'vitest'
import { ApiException, RequestFailure, UnclearAnswerError } from '@/core/api'
import type { ApiAnswer } from '@/core/api/exchange'
import { mapRequestFailure } from '@/core/api/failures'
import { session } from '@/core/session'
import { fakeLocks } from '@/platform/fakeLocks'
import {
  awaitLanding,
  changeSurely,
  createRepeatable,
  failAfterLanding,
  isOfOtherTab,
  isRefusal,
  type OutboxEntry,
  outboxFor,
  removeSurely,
  setSurely,
} from '.'

const lost = () => new RequestFailure('connection')
const timedOut = () => new RequestFailure('timeout')
const refused = (code = 400) => new ApiException('不行', code)
const givenUp = () => new RequestFailure('badAnswer', { status: 504 } as ApiAnswer)
/** The service doesn't know the request, or wasn't reached: that says nothing of the record. */
const notServed = () => mapRequestFailure(new RequestFailure('badAnswer', { status: 404 } as ApiAnswer))

/** A request with a given result for each try. */
const requestWith = (...ends: unknown[]) =>
  vi.fn(async (_id = ''): Promise<string> => {
    const end = ends.shift()
    if (end instanceof Error) throw end
    return String(end)
  })

test('after a lost answer, the service is asked for the result before an error is thrown', async () => {
  const look = vi.fn(async (): Promise<string | undefined> => 'found')
  expect(await changeSurely(requestWith('done'), look)).toBe('done')
  await expect(changeSurely(requestWith(refused()), look)).rejects.toThrow('不行')
  expect(look).not.toHaveBeenCalled()

  expect(await changeSurely(requestWith(lost()), look)).toBe('found')
  const error = lost()
  await expect(changeSurely(requestWith(error), async () => undefined)).rejects.toBe(error)
  // a gateway or the app gave up, but the service may still be working
  for (const early of [givenUp(), timedOut()])
    await expect(changeSurely(requestWith(early), async () => undefined)).rejects.toThrow('没有收到结果')
  // if `look` is refused, the change may have been made all the same
  const unclear = await changeSurely(requestWith(lost()), () => Promise.reject(refused())).catch((error) => error)
  expect([unclear.message, isRefusal(unclear)]).toEqual(['没有收到结果，请检查网络', false])
})

test('setSurely repeats a request once after a lost answer, but never for the next user', async () => {
  const send = requestWith(lost(), 'done')
  expect([await setSurely(send), send.mock.calls.length]).toEqual(['done', 2])
  await expect(setSurely(requestWith(lost(), refused()))).rejects.toThrow('不行')
  await expect(setSurely(requestWith(lost(), lost()))).rejects.toThrow('没有收到结果')
  const empty = await setSurely(requestWith(lost(), new UnclearAnswerError('保存失败'))).catch((error) => error)
  expect([empty.message, isRefusal(empty)]).toEqual(['保存失败', false])

  // the first try has worked, and only the second one was refused
  expect(await setSurely(requestWith(lost(), refused()), async () => 'found')).toBe('found')
  const vain = setSurely(requestWith(lost(), refused()), () => Promise.reject(lost()))
  await expect(vain).rejects.toThrow('不行')

  const late = requestWith(lost(), 'done')
  vi.spyOn(session, 'generation').mockReturnValueOnce(1).mockReturnValueOnce(2)
  await expect(setSurely(late)).rejects.toBeInstanceOf(RequestFailure)
  expect(late).toHaveBeenCalledTimes(1)
})

test('after a time-out, users are not kept for as long again', async () => {
  vi.useFakeTimers()
  try {
    const send = requestWith(timedOut(), 'done')
    await expect(setSurely(send)).rejects.toThrow('没有收到结果')
    expect(send).toHaveBeenCalledTimes(1)
    const change = changeSurely(requestWith(timedOut()), () => new Promise<string>(() => {})).catch(isRefusal)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await change).toBe(false)
  } finally {
    vi.useRealTimers()
  }
})

test('removeSurely succeeds if the item is already gone', async () => {
  await removeSurely(requestWith(lost(), refused(404)))('1')
  await removeSurely(requestWith(refused(404)))('1')
  await expect(removeSurely(requestWith(refused(403)))('1')).rejects.toThrow('不行')
  await expect(removeSurely(requestWith(notServed()))('1')).rejects.toThrow('资源不存在')
})

test('a repeated creation makes nothing twice, even if the service does not know request ids', async () => {
  const make = createRepeatable<string>()
  const found = vi.fn(async (): Promise<string | undefined> => undefined)
  const send = requestWith(lost(), 'second')
  await expect(make.run('a', send, found)).rejects.toBeInstanceOf(RequestFailure)
  // the first request arrives late
  found.mockResolvedValueOnce('first')
  expect(await make.run('a', send, async () => undefined)).toBe('first')
  expect(send).toHaveBeenCalledTimes(1)

  await expect(make.run('b', requestWith(lost()), found)).rejects.toBeInstanceOf(RequestFailure)
  found.mockRejectedValueOnce(refused())
  await expect(make.run('b', send, found)).rejects.toThrow('没有收到结果')
  expect(send).toHaveBeenCalledTimes(1)
  expect(await make.run('b', send, found)).toBe('second')
})

test('two simultaneous requests with the same content create one item', async () => {
  const make = createRepeatable<string>()
  const send = requestWith('first', 'second')
  const both = [make.run('a', send), make.run('a', send)]
  expect(await Promise.all(both)).toEqual(['first', 'first'])
  expect(await make.run('a', send)).toBe('second')
})

test('later changes are applied to an item that was created without an answer, even after a restart', async () => {
  const change = vi.fn(async (made: string) => `${made}, changed`)
  const make = createRepeatable<string>()
  await make.run('a', requestWith(lost())).catch(() => {})
  expect(await make.settle('a', change)).toBeUndefined()
  const open = make.findOpen()
  // after a restart, a repeat with the first id returns what was made
  const later = createRepeatable<string>()
  const send = requestWith('first')
  later.resume(open ?? expect.unreachable(), send)
  change.mockRejectedValueOnce(lost())
  await expect(later.settle('b', change)).rejects.toBeInstanceOf(RequestFailure)
  expect(await later.settle('a', change)).toBe('first, changed')
  expect([send.mock.calls, later.findOpen()]).toEqual([[[open?.id]], undefined])

  // with `look`, nothing needs to be sent again
  const found = vi.fn(async (): Promise<string | undefined> => undefined)
  const vain = requestWith(lost())
  await make.run('c', vain, found).catch(() => {})
  expect([await make.settle('d', change), vain.mock.calls.length]).toEqual([undefined, 1])
  await make.run('e', requestWith(lost()), found).catch(() => {})
  make.forget()
  expect(await make.settle('f', change)).toBeUndefined()
  expect(found).toHaveBeenCalledTimes(3)
})

test('an item created before a restart and changed elsewhere since is not overwritten', async () => {
  const isAsSent = vi.fn(async () => false)
  const make = createRepeatable<string>(isAsSent)
  const sent = { key: 'a', id: '1', at: 0 }
  const change = vi.fn(async (made: string) => made)
  make.resume(sent, requestWith('first'))
  expect([await make.settle('b', change), change.mock.calls.length, make.findOpen()]).toEqual([undefined, 0, undefined])
  // after a lost answer to `change`, a difference is no sign of another device
  make.resume(sent, requestWith('first'))
  isAsSent.mockResolvedValueOnce(true)
  change.mockRejectedValueOnce(lost())
  await expect(make.settle('b', change)).rejects.toBeInstanceOf(RequestFailure)
  expect(await make.settle('b', change)).toBe('first')
})

test('an item that was deleted elsewhere is no longer expected, so it can be created again', async () => {
  const make = createRepeatable<string>()
  await make.run('a', requestWith(lost())).catch(() => {})
  await make.run('a', requestWith(lost())).catch(() => {})
  await expect(make.settle('b', () => Promise.reject(notServed()))).rejects.toThrow('资源不存在')
  const gone = await make.settle('b', () => Promise.reject(refused(404)))
  expect([gone, make.findOpen()]).toEqual([undefined, undefined])
})

test('a refused repeat leaves the first try open, and a late answer does not close the next request', async () => {
  const make = createRepeatable<string>()
  const send = requestWith(lost(), refused(429), refused(429), 'first')
  await make.run('a', send).catch(() => {})
  // any number of "too often" leaves the first try open
  for (const _ of [1, 2]) await expect(make.run('a', send)).rejects.toThrow('不行')
  expect(await make.run('a', send)).toBe('first')
  expect(new Set(send.mock.calls.flat()).size).toBe(1)

  // the same if the user continues writing
  const busy = requestWith(lost(), refused(429), 'first')
  await make.run('a', busy).catch(() => {})
  await expect(make.settle('b')).rejects.toThrow('不行')
  expect(await make.settle('b')).toBe('first')
  // the second clear refusal counts for the request itself
  await make.run('a', requestWith(lost(), refused(), refused())).catch(() => {})
  await expect(make.settle('b')).rejects.toThrow('不行')
  expect(await make.settle('b')).toBeUndefined()

  await make.run('b', requestWith(refused())).catch(() => {})
  expect(make.findOpen()).toBeUndefined()
  let answer = (_: string) => {}
  const late = make.run('c', () => new Promise<string>((tell) => (answer = tell)))
  await make.run('d', requestWith(lost())).catch(() => {})
  answer('late')
  expect([await late, make.findOpen()?.key]).toEqual(['late', 'd'])
})

test('open requests are cancelled when the user changes', async () => {
  const make = createRepeatable<string>()
  const send = requestWith(lost(), 'second')
  const found = vi.fn(async (): Promise<string | undefined> => undefined)
  await make.run('a', send, found).catch(() => {})
  for (const goOn of [() => make.run('a', send, found), () => make.settle('b')]) {
    found.mockImplementationOnce(() => Promise.resolve().then(() => void session.saveTokens('of the next user')))
    await expect(goOn()).rejects.toMatchObject({ kind: 'cancelled' })
  }
  expect(send).toHaveBeenCalledTimes(1)

  const landing = awaitLanding([{ at: Date.now() - 7990 }])
  await session.saveTokens('of one more')
  await expect(landing).rejects.toMatchObject({ kind: 'cancelled' })
})

test('a request from before a restart or given up by a gateway may still arrive, so it is not repeated at once', async () => {
  vi.useFakeTimers()
  try {
    const make = createRepeatable<string>()
    const found = vi.fn(async (): Promise<string | undefined> => undefined)
    const second = requestWith('second')
    const begin = {
      restart: async () => make.resume({ key: 'a', id: '1', at: Date.now() }, second, found),
      async gateway() {
        const slow = () => new Promise<string>((_, fail) => setTimeout(fail, 30_000, givenUp()))
        const first = make.run('a', slow, found).catch(() => {})
        await vi.advanceTimersByTimeAsync(30_000)
        await first
      },
    }
    for (const [start, goOn] of [
      [begin.restart, () => make.settle('b')],
      [begin.gateway, () => make.settle('b')],
      [begin.gateway, () => make.run('a', second, found)],
    ] as const) {
      await start()
      const made = goOn()
      await vi.advanceTimersByTimeAsync(3000)
      found.mockResolvedValueOnce('first')
      await vi.advanceTimersByTimeAsync(3000)
      expect([await made, second.mock.calls.length]).toEqual(['first', 0])
    }

    // the clock was set back meanwhile, so don't wait for an hour
    make.resume({ key: 'a', id: '1', at: Date.now() + 3_600_000 }, second, found)
    expect(await make.run('a', second, found)).toBe('second')
  } finally {
    vi.useRealTimers()
  }
})

test('awaitLanding waits some seconds for a request that a gateway has given up', async () => {
  vi.useFakeTimers()
  try {
    const gifts = outboxFor('slow gift')
    const slow = () => new Promise((_, fail) => setTimeout(fail, 30_000, givenUp()))
    const sent = gifts.send({ place: '', key: 'a' }, slow).catch(() => {})
    await vi.advanceTimersByTimeAsync(30_100)
    await sent
    const landed = vi.fn()
    void awaitLanding(gifts.state.get()).then(landed)
    await vi.advanceTimersByTimeAsync(7000)
    expect(landed).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1000)
    expect(landed).toHaveBeenCalled()
  } finally {
    vi.useRealTimers()
  }
})

test.each([givenUp(), timedOut()])(
  'failAfterLanding only fails when the request can no longer arrive: %s',
  async (end) => {
    vi.useFakeTimers()
    try {
      const failed = vi.fn()
      void failAfterLanding(requestWith(end)).catch(failed)
      await vi.advanceTimersByTimeAsync(7000)
      expect(failed).not.toHaveBeenCalled()
      await vi.advanceTimersByTimeAsync(1000)
      expect(failed).toHaveBeenCalledWith(end)
    } finally {
      vi.useRealTimers()
    }
  },
)

test('a closed tab is recognized by several callers at once', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const entry = { tab: 'outbox of a closed tab' } as OutboxEntry
  expect(await Promise.all([isOfOtherTab(entry), isOfOtherTab(entry)])).toEqual([false, false])
  vi.unstubAllGlobals()
})

test('after a "too often" answer, the request is repeated with the same id, so it is paid for only once', async () => {
  const gifts = outboxFor('busy gift', { endsWithRefusal: true })
  const send = requestWith(lost(), refused(429), refused(429), 'first', refused(429), 'second')
  const give = () => gifts.send({ place: '', key: 'a' }, ({ id }) => send(id)).catch(() => 'failed')
  expect([await give(), await give(), await give(), await give()]).toEqual(['failed', 'failed', 'failed', 'first'])
  expect([await give(), await give()]).toEqual(['failed', 'second'])
  expect(new Set(send.mock.calls.slice(0, 4).flat()).size).toBe(1)

  // the same if `setSurely` has sent the repeat
  const again = requestWith(lost(), refused(429), 'first')
  const insist = () => gifts.send({ place: '', key: 'b' }, ({ id }) => setSurely(() => again(id))).catch(isRefusal)
  expect([await insist(), await insist()]).toEqual([false, 'first'])
  expect(new Set(again.mock.calls.flat()).size).toBe(1)
})
