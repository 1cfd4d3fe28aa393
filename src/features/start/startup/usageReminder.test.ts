import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { createPrefs, memoryShelf, type Prefs } from '@/platform/prefs'
import { createUsageReminder } from './usageReminder'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

const morning = new Date(2027, 0, 15, 8)
beforeEach(() => void vi.useFakeTimers({ now: morning }))
afterEach(() => {
  tellAppState('resumed')
  vi.useRealTimers()
})

const restAfter = (hours: number) => ({ kind: 'usage', used: hours * HOUR })
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const away = async (ms: number) => {
  tellAppState('hidden')
  await wait(ms)
  tellAppState('resumed')
}

async function startApp(prefs = createPrefs(memoryShelf())) {
  const reminder = createUsageReminder(prefs)
  await reminder.start()
  return reminder
}

/** Copies the storage for the next start, so that the instance that is still running can't change it. */
async function copyPrefs(prefs: Prefs) {
  const copy = createPrefs(memoryShelf())
  for (const key of await prefs.keys()) await copy.write(key, (await prefs.read(key)) ?? '')
  return copy
}

test('suggests a rest after every two hours of use, and starts again after a break of over half an hour', async () => {
  const reminder = await startApp()
  await wait(HOUR)
  await away(30 * MINUTE)
  await wait(HOUR - MINUTE)
  expect(reminder.due.get()).toBeUndefined()
  await wait(MINUTE)
  expect(reminder.due.get()).toEqual(restAfter(2))
  await wait(3 * HOUR)
  expect(reminder.due.get()).toEqual(restAfter(2))
  reminder.dismiss()
  expect(reminder.due.get()).toEqual(restAfter(4))
  reminder.dismiss()
  await away(31 * MINUTE)
  await wait(2 * HOUR - MINUTE)
  expect(reminder.due.get()).toBeUndefined()
  await wait(MINUTE)
  expect(reminder.due.get()).toEqual(restAfter(2))
})

test.each([
  [30, restAfter(2)],
  [31, undefined],
])('after a restart %i minutes later the reminder is %j', async (minutes, expected) => {
  const prefs = createPrefs(memoryShelf())
  await startApp(prefs)
  await wait(HOUR + 50 * MINUTE)
  tellAppState('detached')
  const kept = await copyPrefs(prefs)
  await wait(minutes * MINUTE)
  tellAppState('resumed')
  const reminder = await startApp(kept)
  await wait(10 * MINUTE)
  expect(reminder.due.get()).toEqual(expected)
})

test('the stored time of use is not overwritten before it was read', async () => {
  const prefs = createPrefs(memoryShelf())
  await prefs.write('ai_usage_reminder_accumulated_ms', HOUR)
  await prefs.write('ai_usage_reminder_last_active_ms', Date.now())
  let finishReading = () => {}
  const reading = new Promise<void>((resolve) => {
    finishReading = resolve
  })
  const slow = { ...prefs, readInt: async (key: string) => reading.then(() => prefs.readInt(key)) }
  const reminder = createUsageReminder(slow)
  void reminder.start()
  await away(MINUTE)
  expect(await prefs.readInt('ai_usage_reminder_accumulated_ms')).toBe(HOUR)
  finishReading()
  await wait(HOUR)
  expect(reminder.due.get()).toEqual(restAfter(2))
})

test('waits while the user is writing', async () => {
  let isWriting = true
  const reminder = createUsageReminder(createPrefs(memoryShelf()), () => isWriting)
  await reminder.start()
  await wait(2 * HOUR + MINUTE)
  expect(reminder.due.get()).toBeUndefined()
  isWriting = false
  await wait(MINUTE)
  expect(reminder.due.get()).toEqual(restAfter(2))
})

test('the time while the phone sleeps does not count as use', async () => {
  const reminder = await startApp()
  await wait(HOUR)
  // while the phone sleeps, no timer runs and no event is sent
  vi.setSystemTime(Date.now() + 25 * MINUTE)
  await wait(HOUR - MINUTE)
  expect(reminder.due.get()).toBeUndefined()
  await wait(2 * MINUTE)
  expect(reminder.due.get()).toEqual(restAfter(2))
})

test('the user is reminded of the late hour once per night, even after a restart', async () => {
  vi.setSystemTime(new Date(2027, 0, 15, 22, 30))
  const prefs = createPrefs(memoryShelf())
  const reminder = await startApp(prefs)
  await wait(44 * MINUTE)
  expect(reminder.due.get()).toBeUndefined()
  await wait(2 * MINUTE)
  expect(reminder.due.get()).toEqual({ kind: 'night' })
  reminder.dismiss()
  const next = await startApp(await copyPrefs(prefs))
  await wait(HOUR)
  expect([reminder.due.get(), next.due.get()]).toEqual([undefined, undefined])
  await away(20 * HOUR)
  await wait(3 * HOUR)
  expect(next.due.get()).toEqual(restAfter(2))
  next.dismiss()
  expect(next.due.get()).toEqual({ kind: 'night' })
})
