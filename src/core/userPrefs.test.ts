/*
 * Runs two users in turn on one in-memory device and checks who gets the values stored without a
 * user id, how keys are rewritten and in which order writes land.
 */
import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { session } from './session'
import { userPrefs } from './userPrefs'

test('each user has separate preferences, and values from older versions belong to the first user', async () => {
  const device = createPrefs(memoryShelf())
  await device.write('terms', ['old'])
  await device.write('order:7', 'old')
  await session.clearSession()
  // Without a user id nothing is taken over, so the old value stays for user 1.
  expect(await userPrefs(device).readTextList('terms')).toBeUndefined()

  await session.saveUserId('1')
  const first = userPrefs(device)
  expect([await first.readTextList('terms'), await first.readText('order:7')]).toEqual([['old'], 'old'])
  await session.saveUserId('2')
  const second = userPrefs(device)
  expect(await second.readTextList('terms')).toBeUndefined()
  // None of the three waits for another, yet 'c' must win: they share one cached place and so keep
  // their order.
  await Promise.all([second.write('terms', ['b']), second.remove('terms'), second.write('terms', ['c'])])
  // a value that is written while the user changes still goes to its owner
  await first.write('terms', ['a', 'old'])
  expect(await Promise.all(['terms:1', 'terms:2'].map(device.readTextList))).toEqual([['a', 'old'], ['c']])
  expect((await device.keys()).sort()).toEqual(['order:1:7', 'terms:1', 'terms:2'])
  expect([await first.keys('order:'), await second.keys('order:')]).toEqual([['order:7'], []])
})
