import { beforeEach, expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { nextCard } from '@/shared/recommendations/nextCard'
import { checkSessionAtStart, findFirstPage } from '.'
import { markLaunchAnimationShown } from './intro'

const app = runTestService()

beforeEach(async () => {
  vi.stubGlobal('Image', class {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  await markLaunchAnimationShown()
  await app.signIn('13800000001', -1)
})

test('the home page opens before the session is renewed if there is a stored card to show', async () => {
  app.service.faults.add({ path: '/login/refresh', delay: 500 })
  expect(await findFirstPage()).toBe('/')
  await checkSessionAtStart()

  await app.signIn('13800000001', -1)
  await nextCard.keep({ model_id: '10001' })
  expect(await findFirstPage()).toBe('/home')
  await checkSessionAtStart()
})

test('the user is signed out if the renewal of the session is refused after the home page has opened', async () => {
  await nextCard.keep({ model_id: '10001' })
  const openLogin = vi.fn()
  session.onSignedOut = openLogin
  app.service.faults.add({ path: '/login/refresh', refuse: { code: 401, status: 401 } })
  expect(await findFirstPage()).toBe('/home')
  await vi.waitFor(() => expect(openLogin).toHaveBeenCalledTimes(1))
  expect(await session.readAccessToken()).toBeUndefined()
  expect(await findFirstPage()).toBe('/loginPage')
})
