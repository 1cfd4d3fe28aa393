/*
 * Tests the app lock state, the setup flow and the list of setup steps against a fake phone. The
 * handler given to `setBrowserForm` records each method in `told` and answers from `phone`, so a
 * test changes `phone`, sends a lifecycle event or calls a method, then checks the calls and the
 * resulting state. Both variables are rebuilt before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { waitUntil } from '@/core/fastClock'
import { setBrowserForm } from '@/platform/host'
import type { AppLockStatus } from '@/shared/appLock'
import { createAppLock } from './appLock'
import { createLockSetup } from './lockSetup'
import { listSetupSteps } from './setupSteps'

/** The phone's answers by method, and the methods that were called. */
let phone: Record<string, unknown>
let told: string[]
beforeEach(() => {
  told = []
  phone = { status: {}, locks: [{ package: 'a.clips', appName: '短视频', agentName: '林屿' }] }
  setBrowserForm('com.tidewell/app_lock', (method, args) => {
    told.push(method)
    if (phone[method] instanceof Error) throw phone[method]
    // The change lands in the status that the next reload reads. An `Error` answer is thrown
    // before this, so a failed call leaves the status as it was.
    if (method === 'setEnabled') Object.assign(phone.status as object, args)
    return phone[method]
  })
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => tellAppState('resumed'))

function openPage() {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    // `close` doesn't change `alive`, so each read here counts as the latest one.
    latest: () => () => page.alive,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
  }
  return { page, close: () => closers.map((one) => one()) }
}
const comeBack = () => {
  tellAppState('paused')
  tellAppState('resumed')
}

test("the app lock shows the phone's state, and reads it again when the user returns to the app", async () => {
  const { page, close } = openPage()
  const answers = [false, true]
  const lock = createAppLock(page, {
    confirmUnlock: async () => answers.shift() === true,
    openSetup: async () => {},
  })
  const { locks } = (await waitUntil(lock.state, Boolean)) ?? { locks: [] }
  await lock.setEnabled(true)
  expect(lock.state.get()?.status.enabled).toBe(true)
  phone.setEnabled = new Error('no')
  await lock.setEnabled(false)
  expect(lock.state.get()?.status.enabled).toBe(true)

  // The copy keeps two passes although `confirmUnlock` shifts `answers`: the first gets false and
  // stops before `grantUnlock`, the second gets true. Looping over `answers` itself would end
  // after the refusal.
  for (const _ of answers.slice()) if (locks[0]) await lock.forceUnlock(locks[0])
  expect(told.filter((method) => method === 'grantUnlock')).toHaveLength(1)
  told = []
  comeBack()
  await vi.waitFor(() => expect(told).toEqual(['status', 'locks']))
  close()
  comeBack()
  expect(told).toHaveLength(2)
})

test('permissions are read when the user returns from the settings, and applied once they suffice', async () => {
  const setup = createLockSetup(openPage().page)
  await waitUntil(setup.state, ({ status }) => status !== undefined)
  phone.status = { overlay: true }
  comeBack()
  await waitUntil(setup.state, ({ status }) => status?.overlay === true)
  // One read at creation and one on return; the overlay permission alone doesn't lead to `sync`.
  expect(told).toEqual(['status', 'status'])
  phone.status = { overlay: true, usageAccess: true }
  comeBack()
  await vi.waitFor(() => expect(told.at(-1)).toBe('sync'))
})

test("opens the app's general settings if the phone has no settings page for a step", async () => {
  const setup = createLockSetup(openPage().page)
  phone.openAutoStartSettings = new Error('no such page')
  await setup.open({ key: 'autostart', opens: 'openAutoStartSettings' })
  expect(told).toContain('openAppSettings')
  // The key is stored before the settings are opened, so it stays although that command failed.
  expect([...setup.state.get().opened]).toEqual(['autostart'])
})

test("lists the setup steps by the phone's permissions and manufacturer", () => {
  const bare = { manufacturer: '', hasAutoStartSettings: true } as AppLockStatus
  const keys = (status: Partial<AppLockStatus>) =>
    listSetupSteps({ ...bare, ...status }, new Set()).map(({ key }) => key)
  expect(keys({})).toEqual(['accessibility', 'overlay', 'usage'])
  // Usage access is only a fallback for accessibility, so its step goes once accessibility is on.
  expect(keys({ accessibility: true, usageAccess: true })).toEqual(['accessibility', 'overlay'])
  expect(keys({ accessibility: true, manufacturer: 'xiaomi' })).toContain('autostart')
  expect(keys({ manufacturer: 'xiaomi', hasAutoStartSettings: false })).not.toContain('autostart')
})
