import { afterEach, beforeEach, vi } from 'vitest'
import type { Watchable } from './holders'

/** Resolves when the holder's value is as wanted. */
export const until = <T>(holder: Watchable<T>, isWanted: (value: T) => boolean): Promise<T> =>
  new Promise((done) => {
    const look = (value: T) => {
      if (!isWanted(value)) return
      unwatch()
      done(value)
    }
    const unwatch = holder.watch(look)
    look(holder.get())
  })

const { setTimeout: realTimeout, setInterval: realInterval, clearInterval: clearRealInterval } = globalThis

/**
 * A clock for each test that runs ten times as fast as the real one, for the app and for the service, which shares
 * its process. `moveOnUntil` passes longer waits.
 */
export function runFastClock() {
  vi.setConfig({ testTimeout: 20_000 })
  let runner: ReturnType<typeof setInterval>
  beforeEach(() => {
    const realFetch = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation((...request) => {
      const answer = realFetch(...request)
      unanswered.add(answer)
      const forget = () => unanswered.delete(answer)
      answer.then(forget, forget)
      return answer
    })
    vi.useFakeTimers()
    runner = realInterval(() => vi.advanceTimersByTime(50), 5)
  })
  afterEach(() => {
    clearRealInterval(runner)
    vi.useRealTimers()
    vi.mocked(globalThis.fetch).mockRestore()
    unanswered.clear()
  })
}

/** What the service has sent by now arrives, however busy the machine is. */
export const hearAnswers = () => rest(100)

/** The next such request never gets to the service. */
export function breakConnection(path: string) {
  const send = vi.mocked(globalThis.fetch)
  const usual = send.getMockImplementation()
  send.mockImplementation((...request) => {
    if (!String(request[0]).includes(path) || !usual) return usual?.(...request) ?? Promise.reject(new Error())
    send.mockImplementation(usual)
    return Promise.reject(new TypeError('no network'))
  })
}

const unanswered = new Set<Promise<Response>>()
const rest = (milliseconds: number) => new Promise((done) => realTimeout(done, milliseconds))

/**
 * Answers how many seconds have passed. The clock leaps only when the service has answered: on a busy machine that
 * takes long enough for the app to give up waiting. What the service holds back on purpose comes without a leap too.
 */
export async function moveOnUntil(isSo: () => boolean): Promise<number> {
  const start = Date.now()
  for (let leaps = 0; !isSo() && leaps < 1000; leaps++) {
    vi.advanceTimersByTime(3000)
    do await rest(3)
    while (unanswered.size > 0 && !isSo())
  }
  return (Date.now() - start) / 1000
}
