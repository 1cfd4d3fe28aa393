import { afterEach, beforeEach, vi } from 'vitest'
import type { Watchable } from './holders'
import { settings } from './settings'

/** Resolves when the holder's value is as wanted. */
export const waitUntil = <T>(holder: Watchable<T>, isWanted: (value: T) => boolean): Promise<T> =>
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

/** Waits until answers that the service has already sent have arrived. */
export const waitForAnswers = () => rest(100)

/** Makes the next request to this path fail before it reaches the service. */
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
 * Whether the test's own service delays the open requests on purpose. It is asked something else three times: requests
 * that were open before and are still open then have been overtaken. A merely slow machine would be slow with these
 * questions, too.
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
 * Moves the clock on until `isSo` is true, and returns how many seconds that took. It only jumps when no request is
 * open, or when the service delays one on purpose: otherwise the app would run into its time-outs on a busy machine.
 */
export async function moveOnUntil(isSo: () => boolean): Promise<number> {
  const start = Date.now()
  for (let leaps = 0; !isSo(); leaps++) {
    if (leaps === 1000) throw new Error(`still not so after ${(Date.now() - start) / 1000} seconds: ${isSo}`)
    vi.advanceTimersByTime(3000)
    do {
      await rest(3)
      // small steps, so that an answer due within one isn't late
      if (unanswered.size > 0 && !isSo() && (await areHeldBack()) && !isSo()) vi.advanceTimersByTime(500)
    } while (unanswered.size > 0 && !isSo())
  }
  return (Date.now() - start) / 1000
}

/** Lets time pass, up to three seconds more than given. */
export function passTime(milliseconds: number): Promise<number> {
  const end = Date.now() + milliseconds
  return moveOnUntil(() => Date.now() >= end)
}
