import { beforeEach, expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { userPrefs } from '@/core/userPrefs'
import { setBrowserForm } from '@/platform/host'
import { devicePrefs } from '@/platform/prefs'
import { createAppliedEffectStore } from './appliedEffects'
import { type AppLockMessage, applyAppLockEffects, findNamedApp, rerunAppLockEffects } from './effects'
import { loadAppLockStatus, loadAppLocks } from './phone'
import { isAppLockReady, parseLockTarget, parseUnlockTarget } from './records'

const agent = { agentId: '10001', agentName: '林屿' }
const PHONE: Record<string, unknown> = {
  installedApps: [
    { package: 'a.blank', appName: ' ' },
    { package: 'a.lite', appName: '短视频极速版' },
    { package: 'a.clips', appName: ' 短视频 ' },
    { appName: '没有包名' },
    { package: 'a.plain' },
  ],
}
let done: [string, unknown][]
let id = 0

beforeEach(async () => {
  done = []
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
  // each test has a new user, for whom no effects are stored
  await session.saveUserId(`u${++id}`)
  setBrowserForm('com.tidewell/app_lock', (method, args) => {
    if (method === 'addLock' || method === 'grantUnlock') done.push([method, (args as { package: string }).package])
    return PHONE[method]
  })
})

const message = (over: Partial<AppLockMessage> = {}): AppLockMessage => ({
  id: 'm1',
  type: 'APP_LOCK',
  text: '{"appName":"短视频"}',
  isMine: false,
  sortTime: Date.now(),
  ...over,
})

test('a message locks an app only once, however often it is loaded', async () => {
  await Promise.all([applyAppLockEffects(agent, [message()]), applyAppLockEffects(agent, [message({ id: ' m1 ' })])])
  await rerunAppLockEffects(agent, [message()])
  expect(done).toEqual([['addLock', 'a.clips']])
  expect(await createAppliedEffectStore(userPrefs()).markApplied('m1')).toBe(false)
})

test('a later unlock is applied after the lock, even if the phone is slow to find the app', async () => {
  const { installedApps } = PHONE
  PHONE.installedApps = new Promise((done) => setTimeout(() => done(installedApps), 50))
  const free = message({ id: 'm2', type: 'APP_UNLOCK', text: '{"package":"a.clips"}' })
  await Promise.all([
    applyAppLockEffects(agent, [message()]),
    // the conversation is loaded again meanwhile
    applyAppLockEffects(agent, [message(), free]),
  ])
  PHONE.installedApps = installedApps
  expect(done.map(([method]) => method)).toEqual(['addLock', 'grantUnlock'])
})

test('only messages from the agent that name an installed app are applied', async () => {
  await applyAppLockEffects(agent, [
    message({ id: '1', isMine: true }),
    message({ id: '2', type: 'TEXT' }),
    message({ id: '3', text: '不是 JSON' }),
    message({ id: '4', text: '{"appName":"没装的"}' }),
    message({ id: '5', type: 'app_unlock', text: '{"appName":"短视频"}' }),
    message({ id: '6', type: 'APP_UNLOCK', text: '{"package":"a.clips"}' }),
    message({ id: '' }),
  ])
  expect(done).toEqual([['grantUnlock', 'a.clips']])
})

test('on a new installation, old messages lock no apps, but recent new ones do', async () => {
  const old = message({ id: 'old' })
  await rerunAppLockEffects(agent, [old])
  expect(done).toEqual([])
  const late = message({ id: 'late', sortTime: Date.now() - 25 * 3_600_000 })
  await rerunAppLockEffects(agent, [old, late, message({ id: 'new' })])
  expect(done).toEqual([['addLock', 'a.clips']])
})

test('after a lock from a sent message, the next loaded messages are applied too', async () => {
  await applyAppLockEffects(agent, [message({ id: 'sent' })])
  await rerunAppLockEffects(agent, [message({ id: 'sent' }), message({ id: 'due' })])
  expect(done).toHaveLength(2)
})

test('the newest 300 applied messages are remembered', async () => {
  const store = createAppliedEffectStore(devicePrefs)
  for (let index = 0; index <= 300; index++) await store.markApplied(`${index}`)
  expect(await store.markApplied('1')).toBe(false)
  expect(await store.markApplied('0')).toBe(true)
})

test('an app is found by its exact name first, then by a part of the name, and never by an empty name', () => {
  const apps = ['', '小说阅读', '小说', '地图'].map((appName, at) => ({ packageName: `${at}`, appName }))
  const find = (wanted: string) => findNamedApp(apps, wanted)?.packageName
  expect([find('小说'), find('阅读'), find('手机地图'), find('音乐')]).toEqual(['2', '1', '3', undefined])
})

test('invalid answers and errors of the phone are read as "off" or as an empty list', async () => {
  PHONE.status = { overlay: true, usageAccess: 'true', accessibility: 1, enabled: true, lockCount: 2.5 }
  PHONE.locks = [{ package: 'a' }, { package: '' }, 7]
  const status = await loadAppLockStatus()
  expect(status).toMatchObject({ overlay: true, usageAccess: false, accessibility: false, lockCount: 0 })
  expect(isAppLockReady(status)).toBe(false)
  expect(await loadAppLocks()).toEqual([{ packageName: 'a', appName: 'a', agentId: '', agentName: 'ta' }])
  setBrowserForm('com.tidewell/app_lock', () => Promise.reject(new Error('gone')))
  expect(await loadAppLocks()).toEqual([])
  expect((await loadAppLockStatus()).enabled).toBe(false)
})

test('a lock message names an app, and an unlock message a package', () => {
  expect(parseLockTarget('{"appName":" 追书 "}')).toBe('追书')
  expect(parseLockTarget('["追书"]')).toBeUndefined()
  expect(parseUnlockTarget('{"package":"a.b"}')).toEqual({ packageName: 'a.b', appName: 'a.b' })
  expect(parseUnlockTarget('{"appName":"追书"}')).toBeUndefined()
})
