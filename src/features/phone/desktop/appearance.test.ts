/*
 * Checks that two appearance holders on one store, like two tabs, don't overwrite each other's
 * setting.
 */
import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { createAppearance } from './appearance'

test('a setting that is changed in one tab stays when another tab changes the other one', async () => {
  const prefs = createPrefs(memoryShelf())
  const [first, second] = [createAppearance(prefs), createAppearance(prefs)]
  await Promise.all([first.ensure(), second.ensure()])
  await first.change({ isNight: true })
  // This holder loaded before night was switched on and still has it off, so writing both fields
  // here would undo the first change.
  await second.change({ isClassic: true })
  const reloaded = createAppearance(prefs)
  await reloaded.ensure()
  expect(reloaded.state.get().value).toEqual({ isNight: true, isClassic: true })
})
