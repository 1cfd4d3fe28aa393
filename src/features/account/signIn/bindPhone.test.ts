/*
 * Runs createPhoneBinding against the test service, with a page and tools that only record what is
 * done to them. The tests go through the same steps as a user: type a number, send a code, submit.
 * They cover success, a refused number, a change of user during the request and signing out.
 */
import { expect, test } from 'vitest'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { createPhoneBinding } from './bindPhone'

const app = runTestService({ phone: '20051' })

/**
 * The page stays alive even after close, so the tests see each result in `closed`. takesAnother is
 * the user's answer when the limit is explained.
 */
function openPage({ forced = false, takesAnother = false } = {}) {
  const closed: unknown[] = []
  const opened: string[] = []
  const limits: string[] = []
  const binding = createPhoneBinding({ alive: true, close: (result) => closed.push(result) }, forced, {
    async tellLimit(message) {
      limits.push(message)
      return takesAnother
    },
    open: (location) => opened.push(location),
  })
  const submit = async (phone: string) => {
    binding.edit({ phone })
    await binding.sendCode()
    // The spaces around the code check that submit trims it before validating and sending it.
    binding.edit({ code: ' 123456 ' })
    return binding.submit()
  }
  return { binding, submit, closed, opened, limits }
}

test('binding a phone number updates the status in the whole app at once', async () => {
  const { submit, closed } = openPage()
  await submit('139 0000 0009')
  expect(closed).toEqual([true])
  expect(phoneBindingStatus.get()).toMatchObject({ bound: true, phone: '139****0009', guest: false })
})

test('the user can enter another phone number if the first one has too many accounts', async () => {
  const { submit, binding, limits, closed } = openPage({ takesAnother: true })
  expect(await submit('13800000006')).toBe(true)
  expect([limits.length, closed, binding.state.get()]).toMatchObject([
    1,
    [],
    { phone: '', code: '', submitting: false },
  ])

  // A 409 alone is not the account limit. The limit dialog must not open again, so the count stays
  // at 1, submit returns false although takesAnother is true, and the message stays in the form.
  app.service.faults.add({ path: '/login/bindPhoneForCurrentUser', refuse: { code: 409, message: '请稍后再试' } })
  expect(await submit('13900000009')).toBe(false)
  expect([limits.length, binding.state.get().errorText]).toEqual([1, '请稍后再试'])
})

test('the answer to a phone binding does not affect a user who has signed in meanwhile', async () => {
  const { submit } = openPage()
  app.service.faults.add({ path: '/login/bindPhoneForCurrentUser', delay: 40 })
  const binding = submit('13900000009')
  // The request must have left before the other user signs in. submit has then already noted the
  // old session generation, and the late answer no longer matches it.
  await expect.poll(() => app.service.seen.some(({ path }) => path.endsWith('ForCurrentUser'))).toBe(true)
  await app.signIn('13800000001')
  await binding
  expect(phoneBindingStatus.get()).toBeUndefined()
})

test('signing out does not wait for the answer of the service', async () => {
  const { binding, closed, opened } = openPage({ forced: true })
  // The logout request is never answered, so this test would hang if signOut waited for it.
  app.service.faults.add({ path: '/auth/session/logout', delay: Number.POSITIVE_INFINITY })
  await binding.signOut()
  expect([closed, opened, await session.readAccessToken()]).toEqual([[false], ['/loginPage'], undefined])
})
