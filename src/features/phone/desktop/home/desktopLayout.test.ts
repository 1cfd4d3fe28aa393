/*
 * Checks how the order of the desktop icons is loaded, changed, stored and reset. Each test gets
 * its own store in memory, and handing that store to a second layout plays the part of a restart.
 */
import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { desktopApps } from '../phoneApps'
import { createDesktopLayout } from './desktopLayout'

const KEY = 'simulated_phone_home_order'
const defaults = desktopApps.map(({ id }) => id)

function openPhone(prefs = createPrefs(memoryShelf())) {
  const layout = createDesktopLayout(prefs)
  return { prefs, layout, ids: () => layout.state.get().map(({ id }) => id) }
}

test('shows the apps in the saved order, without duplicates and unknown ones, and new apps last', async () => {
  const { prefs, layout, ids } = openPhone()
  // Without the second `settings` the places are 0 for settings, 1 for gone, 2 for chat and 3 for
  // games. Apps that aren't listed share place 4, and the stable sort keeps their default order.
  await prefs.write(KEY, ['settings', 'gone', 'chat', 'settings', 'games'])
  await layout.load()
  expect(ids()).toEqual(['settings', 'chat', 'games', ...defaults.filter((id) => !/settings|chat|games/.test(id))])
})

test('a moved icon stays where it was put, until the order is reset', async () => {
  const { prefs, layout, ids } = openPhone()
  await layout.move(0, 2)
  // The target index counts after the icon has been taken out: A, B, C becomes B, C, A.
  expect(ids()).toEqual([defaults[1], defaults[2], defaults[0], ...defaults.slice(3)])

  const next = openPhone(prefs)
  await next.layout.load()
  expect(next.ids()).toEqual(ids())
  await next.layout.reset()
  expect([next.ids(), await prefs.read(KEY)]).toEqual([defaults, undefined])
})

test('when an icon is moved while the saved order is loading, the saved order is ignored', async () => {
  const { prefs, layout, ids } = openPhone()
  await prefs.write(KEY, defaults.toReversed())
  const loading = layout.load()
  // Not awaited, because `move` marks the layout as touched before its first `await`, and so
  // before `load` goes on with what it has read.
  void layout.move(0, 1)
  await loading
  expect(ids().slice(0, 2)).toEqual([defaults[1], defaults[0]])
})
