/*
 * With faked timers, checks that throttle runs a burst's first call at once and merges the rest.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { throttle } from './throttle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('throttle runs the first call at once, and the following calls together once', () => {
  const ask = vi.fn()
  const want = throttle(ask, 1000)
  for (let time = 0; time < 5; time++) want()
  expect(ask).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(5000)
  expect(ask).toHaveBeenCalledTimes(2)
  // The merged call ran at 1000 ms and its rest ended at 2000.
  want()
  expect(ask).toHaveBeenCalledTimes(3)
})
