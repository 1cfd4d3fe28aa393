/*
 * Follows the sign-in options through the service, the store and the holder, including a lost
 * answer and an incomplete stored list.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { loginOptions, readCachedLoginOptions, refreshLoginOptions } from './loginOptions'

const app = runTestService({ phone: null })

test('the last known sign-in options are used until the service answers, and all if it does not', async () => {
  const store = createPrefs(memoryShelf())
  // '0' and false both count as switched off, while the missing phone option counts as on.
  const answer = { code: 200, data: { wechat_enabled: '0', qq_enabled: false } }
  const remove = app.service.faults.add({ path: '/login/options', refuse: answer })
  await refreshLoginOptions(store)
  expect(await store.readTextList('login_options_v1')).toEqual(['false', 'false', 'true'])
  // Back to all options, so the values expected below can only come from the store.
  loginOptions.reset()
  await readCachedLoginOptions(store)
  expect(loginOptions.get()).toEqual({ wechat: false, qq: false, phone: true })

  remove()
  app.service.faults.add({ path: '/login/options', loseAnswer: true })
  await refreshLoginOptions(store)
  expect(loginOptions.get()).toEqual({ wechat: true, qq: true, phone: true })

  // A list without exactly three entries is ignored, so qq keeps its earlier value true.
  await store.write('login_options_v1', ['false', 'false'])
  await readCachedLoginOptions(store)
  expect(loginOptions.get().qq).toBe(true)
})
