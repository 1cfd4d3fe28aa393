/*
 * Runs the purchase and use of themes against the test service, and compares the catalogue, the
 * energy ledger and the toast afterwards. The catalogue is loaded anew before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { findEquipped } from './phoneTheme'
import { themes } from './themes'

const kit = runTestService()
const catalogue = () => themes.state.get().value
/**
 * Searches the current catalogue at each call, because a theme found earlier keeps its old `owned`
 * and `equipped`.
 */
const find = (code: string) => {
  const theme = catalogue()?.items.find((one) => one.code === code)
  if (!theme) throw new Error(`no theme ${code}`)
  return theme
}
/**
 * The energy changes of the test user, in which a purchase is a negative number.
 */
const spent = () =>
  kit.service.state.people
    .get('20001')
    ?.purse.ledger('energy')
    .map(({ change }) => change)

beforeEach(async () => {
  toastSlot.clear()
  themes.reset()
  await themes.refresh()
})

test('when two themes are tapped quickly, only the first one is bought, and it is applied', async () => {
  const energy = catalogue()?.energy ?? 0
  // Both calls start before either is awaited, so the second one meets a purchase under way. A
  // second payment would add another entry to `[-90]`.
  await Promise.all([themes.buy(find('rainy_radio')), themes.buy(find('star_voyage'))])
  expect([spent(), findEquipped(catalogue())?.code]).toEqual([[-90], 'rainy_radio'])
  expect([catalogue()?.energy, toastSlot.get()?.text]).toEqual([energy - 90, '主题已永久解锁并应用'])
})

test('a theme that was bought but not applied can be applied later without paying again', async () => {
  // Only `PUT` is refused, so the purchase goes through and applying the theme fails.
  const stop = kit.service.faults.add({
    path: '/phone-themes/*',
    method: 'PUT',
    refuse: { code: 500, message: '稍后' },
  })
  await themes.buy(find('forest_mail'))
  expect([find('forest_mail').owned, find('forest_mail').equipped]).toEqual([true, false])
  stop()
  await themes.wear(find('forest_mail'))
  // The single `-60` shows that `wear` has cost nothing.
  expect([spent(), find('forest_mail').equipped, toastSlot.get()?.text]).toEqual([[-60], true, '主题已应用'])
})
