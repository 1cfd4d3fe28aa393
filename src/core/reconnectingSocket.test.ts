/*
 * Checks when the reconnecting socket tries again, gives up and replaces a dead connection, on
 * fake timers and without a network. `open` stands in for the real opener and records each
 * connection in `links`, where a test can look up what was sent or play the service by calling the
 * listener. `isReachable` decides whether the next connection gets ready or fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from './appLife'
import { createReconnectingSocket } from './reconnectingSocket'
import type { Socket, SocketListener } from './socket'

let links: { sent: string[]; isClosed: boolean; listener: SocketListener }[]
let isReachable: boolean

function open(listener: SocketListener): Socket {
  const link = { sent: [] as string[], isClosed: false, listener }
  links.push(link)
  return {
    ready: isReachable ? Promise.resolve() : Promise.reject(new Error('no network')),
    isOpen: true,
    send: (data) => link.sent.push(String(data)),
    close: () => {
      link.isClosed = true
    },
  }
}
const countOpen = () => links.filter((link) => !link.isClosed).length

beforeEach(() => {
  vi.useFakeTimers()
  links = []
  isReachable = true
})
afterEach(() => {
  tellAppState('resumed')
  vi.useRealTimers()
})

/** The times of its attempts in seconds, while the service can't be reached. */
async function triesOf(socket: ReturnType<typeof createReconnectingSocket>, seconds: number) {
  isReachable = false
  const start = Date.now()
  const times: number[] = []
  socket.status.watch((status) => status === 'connecting' && times.push((Date.now() - start) / 1000))
  await socket.connect()
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  return times
}

test('a socket retries after the given waits, then stops until the app returns to the foreground', async () => {
  const socket = createReconnectingSocket({ open, waits: [2000, 4000, 6000] })
  // Each wait counts from the failure before it: 0, then 2, 2 + 4 = 6 and 6 + 6 = 12. The fourth
  // failure finds no wait left, so the status becomes 'error'.
  expect(await triesOf(socket, 600)).toEqual([0, 2, 6, 12])
  expect([socket.status.get(), countOpen()]).toEqual(['error', 0])
  tellAppState('paused')
  isReachable = true
  tellAppState('resumed')
  await vi.advanceTimersByTimeAsync(0)
  expect([socket.status.get(), countOpen(), socket.send('a')]).toEqual(['connected', 1, true])
})

test('a socket that keeps trying repeats the last wait until it is closed', async () => {
  const socket = createReconnectingSocket({ open, waits: [1000, 2000, 2000, 4000], keepsTrying: true })
  // The waits add up to 1, 3, 5 and 9, then the last 4 seconds repeat: 13, and 17 would be too
  // late to count.
  expect(await triesOf(socket, 14)).toEqual([0, 1, 3, 5, 9, 13])
  socket.close()
  tellAppState('paused')
  tellAppState('resumed')
  await vi.advanceTimersByTimeAsync(60_000)
  expect([links.length, socket.status.get(), socket.send('a')]).toEqual([6, 'disconnected', false])
})

test('a socket that leaves a ping unanswered is replaced, and any message counts as an answer', async () => {
  const socket = createReconnectingSocket({ open, waits: [2000], ping: { every: 30_000, answerWithin: 10_000 } })
  await socket.connect()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(links[0]?.sent).toEqual(['{"type":"ping"}'])
  links[0]?.listener.onText?.('news')
  // The news at 30 s cancelled the deadline at 40 s, so the socket is still connected at 59 s. The
  // next ping goes out at 60 s, and its deadline passes at 70 s, which is 59 + 11.
  await vi.advanceTimersByTimeAsync(29_000)
  expect(socket.status.get()).toBe('connected')
  await vi.advanceTimersByTimeAsync(11_000)
  expect([socket.status.get(), countOpen()]).toEqual(['reconnecting', 0])
  await vi.advanceTimersByTimeAsync(2000)
  expect([socket.status.get(), countOpen()]).toEqual(['connected', 1])
})

test('a connection attempt that hangs is replaced by a new one', async () => {
  const hanging = (listener: SocketListener) => ({ ...open(listener), ready: new Promise<void>(() => {}) })
  const socket = createReconnectingSocket({ open: (to) => (links.length ? open(to) : hanging(to)), waits: [2000] })
  void socket.connect()
  // 15 s until the hanging attempt is given up, plus the wait of 2 s.
  await vi.advanceTimersByTimeAsync(17_000)
  expect([socket.status.get(), links.length, countOpen()]).toEqual(['connected', 2, 1])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(links.length).toBe(2)
})

test('a socket never has two connections, even with two callers or if it is closed while connecting', async () => {
  const socket = createReconnectingSocket({ open: async (listener) => open(listener), waits: [2000] })
  await socket.connect()
  links[0]?.listener.onEnd?.()
  expect(socket.status.get()).toBe('reconnecting')
  // The first call cancels the waiting retry, and the second finds the status 'connecting' and
  // opens nothing. A retry left running would show as a third link within the 20 s.
  await Promise.all([socket.connect(), socket.connect()])
  await vi.advanceTimersByTimeAsync(20_000)
  expect([links.length, countOpen()]).toEqual([2, 1])
  socket.close()
  // The link is made at once, but `connect` still awaits `open` when `close` is called. It must
  // then close the socket it gets instead of keeping it.
  const late = socket.connect()
  socket.close()
  expect([await late, links.length, links[2]?.isClosed]).toEqual([false, 3, true])
})
