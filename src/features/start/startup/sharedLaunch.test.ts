import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSharedLaunch } from './sharedLaunch'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function start(launch: object | null, readyAfter = 0) {
  const opened: unknown[] = []
  const begin = Date.now()
  const waiting: unknown[] = [launch]
  const openSharedLaunch = createSharedLaunch({
    consume: async () => waiting.shift() ?? null,
    isReady: async () => Date.now() - begin >= readyAfter,
    open: (...target) => opened.push(target),
  })
  return { openSharedLaunch, opened }
}

test('shared content opens the chat with its agent after the app has started, and only once', async () => {
  const { openSharedLaunch, opened } = start({ targetId: 7, text: '你好', lockPackage: 'com.a' }, 5_000)
  void openSharedLaunch()
  await vi.advanceTimersByTimeAsync(3_000)
  void openSharedLaunch()
  await vi.advanceTimersByTimeAsync(3_000)
  await openSharedLaunch()
  const args = { model_id: '7', shared: { image: '', text: '你好' }, lock_package: 'com.a', lock_app_name: '' }
  expect(opened).toEqual([['/dezIVChat', args]])
})

test('shared content is dropped if it names no agent, or if no user is signed in after a while', async () => {
  const nobody = start({ text: '你好' })
  await nobody.openSharedLaunch()
  const stuck = start({ targetId: '7' }, Number.POSITIVE_INFINITY)
  void stuck.openSharedLaunch()
  await vi.advanceTimersByTimeAsync(13_000)
  expect([nobody.opened, stuck.opened]).toEqual([[], []])
})
