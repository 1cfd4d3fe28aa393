import { afterEach, beforeEach, vi } from 'vitest'
import type { Watchable } from './holders'
import { settings } from './settings'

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
const realFetch = globalThis.fetch

/**
 * A clock for each test that runs ten times as fast as the real one, for the app and for the service, which shares
 * its process. `moveOnUntil` passes longer waits.
 */
export function runFastClock() {
  vi.setConfig({ testTimeout: 20_000 })
  let runner: ReturnType<typeof setInterval>
  beforeEach(() => {
    const usualFetch = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation((...request) => {
      const answer = usualFetch(...request)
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
 * Asks the service something else a few times, and tells whether all that waits for an answer now was waiting before:
 * what later questions overtake is held back on purpose. A busy machine is as slow with these questions.
 */
async function areHeldBack(): Promise<boolean> {
  const before = new Set(unanswered)
  for (let questions = 0; questions < 3; questions++) {
    const answer = await realFetch(`${settings.apiBaseUrl}/__stand-in`)
    await answer.arrayBuffer()
  }
  return unanswered.size > 0 && [...unanswered].every((answer) => before.has(answer))
}

/**
 * Answers how many seconds have passed. The clock leaps only when the service has answered, or takes its time on
 * purpose: on a busy machine an answer is under way for long enough for the app to give up waiting.
 */
export async function moveOnUntil(isSo: () => boolean): Promise<number> {
  const start = Date.now()
  for (let leaps = 0; !isSo(); leaps++) {
    if (leaps === 1000) throw new Error(`still not so after ${(Date.now() - start) / 1000} seconds: ${isSo}`)
    vi.advanceTimersByTime(3000)
    do {
      await rest(3)
      // short leaps: an answer that sets out within one isn't there before its end
      if (unanswered.size > 0 && !isSo() && (await areHeldBack()) && !isSo()) vi.advanceTimersByTime(500)
    } while (unanswered.size > 0 && !isSo())
  }
  return (Date.now() - start) / 1000
}

/** Time in which nothing may happen, or only what the test names afterwards; up to three seconds more. */
export function pass(milliseconds: number): Promise<number> {
  const end = Date.now() + milliseconds
  return moveOnUntil(() => Date.now() >= end)
}
