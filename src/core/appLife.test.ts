import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onAppLifecycle, poller, tellAppState } from './appLife'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  tellAppState('resumed')
  vi.useRealTimers()
})

test('a poller keeps one timer, skips what still runs, and ends with its page', async () => {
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

test('a poller rests in the background and ticks at once on return', async () => {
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

test('a single tick for each start, and none while the condition says no', async () => {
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

test('one listener that fails does not keep the others from hearing', () => {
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
