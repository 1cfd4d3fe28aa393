import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onAppLifecycle, poller, tellAppState } from './appLife'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  tellAppState('resumed')
  vi.useRealTimers()
})

test('a poller runs one tick at a time, even if it is started twice, and stops when its page closes', async () => {
  let finish = () => {}
  let close = () => {}
  const tick = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  const page = { onClose: (listener: () => void) => (close = listener) }
  const poll = poller(page, { every: 1000, tick })
  poll.start()
  poll.start()
  await vi.advanceTimersByTimeAsync(3500)
  expect(tick).toHaveBeenCalledTimes(1)
  finish()
  await vi.advanceTimersByTimeAsync(1000)
  expect(tick).toHaveBeenCalledTimes(2)
  finish()
  close()
  poll.start()
  await vi.advanceTimersByTimeAsync(5000)
  expect(tick).toHaveBeenCalledTimes(2)
  expect(vi.getTimerCount()).toBe(0)
})

test('a poller pauses in the background and ticks at once when the app returns', async () => {
  const tick = vi.fn()
  const poll = poller(undefined, { every: 1000, tick, followApp: true })
  poll.start()
  tellAppState('hidden')
  tellAppState('paused')
  await vi.advanceTimersByTimeAsync(5000)
  expect(tick).toHaveBeenCalledTimes(0)
  tellAppState('resumed')
  expect(tick).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(tick).toHaveBeenCalledTimes(2)
  poll.stop()
  tellAppState('hidden')
  tellAppState('resumed')
  expect(tick).toHaveBeenCalledTimes(2)
})

test('a poller that does not repeat ticks once per start, and only if its condition is true', async () => {
  const tick = vi.fn()
  let isWanted = false
  const poll = poller(undefined, { every: 1000, repeat: false, when: () => isWanted, tick })
  poll.start()
  await vi.advanceTimersByTimeAsync(3000)
  isWanted = true
  poll.start()
  await vi.advanceTimersByTimeAsync(3000)
  expect(tick).toHaveBeenCalledTimes(1)
})

test('an app state listener that throws does not stop the others', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  const heard: string[] = []
  const stops = [
    onAppLifecycle(() => {
      throw new Error('broken')
    }),
    onAppLifecycle((state) => heard.push(state)),
  ]
  tellAppState('hidden')
  for (const stop of stops) stop()
  tellAppState('resumed')
  expect(heard).toEqual(['hidden'])
  expect(error).toHaveBeenCalledTimes(1)
  error.mockRestore()
})
