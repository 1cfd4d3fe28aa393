import { expect, test, vi } from 'vitest'
import type * as appLock from '@/shared/appLock'
import { createPhoneFacts } from './phoneFacts'

vi.mock('@/shared/appLock', async (load) => ({
  ...(await load<typeof appLock>()),
  loadAppLockStatus: async () => ({ enabled: true, overlay: true, usageAccess: true }),
  loadAppLocks: async () => [],
  loadInstalledApps: () =>
    new Promise((tell) => setTimeout(() => tell([{ packageName: 'a.clips', appName: '短视频' }]), 3000)),
}))

test('if listing the installed apps takes long, the list is sent once, with the next message', async () => {
  vi.useFakeTimers()
  const collect = createPhoneFacts('1', { lockPackage: '', lockAppName: '' })
  const told = []
  for (let message = 0; message < 3; message++) {
    const facts = collect()
    await vi.advanceTimersByTimeAsync(2000)
    told.push((await facts).lockableApps)
  }
  expect(told).toEqual([undefined, ['短视频'], undefined])
  vi.useRealTimers()
})
