/*
 * Tests against a test service how calls share a status request, and when an answer is too old to
 * be stored.
 */
import { expect, test } from 'vitest'
import { markPhoneBound, phoneBindingStatus } from '@/core/phoneBinding'
import { runTestService } from '@/core/testKit'
import { fetchPhoneBindingStatusOnce } from './bindingStatus'

const app = runTestService({ phone: '20051' })
const asked = () => app.service.seen.filter(({ path }) => path === '/login/phoneStatus').length

test('simultaneous requests for the binding status share one answer', async () => {
  const answers = await Promise.all([fetchPhoneBindingStatusOnce(), fetchPhoneBindingStatusOnce()])
  expect(answers[0]).toMatchObject({ guest: true, bound: false })
  expect([answers[1], phoneBindingStatus.get(), asked()]).toEqual([answers[0], answers[0], 1])
  // The shared request has finished, so this call sends a new one, even though a status is already
  // stored.
  await fetchPhoneBindingStatusOnce()
  expect(asked()).toBe(2)
})

test('an answer from before a binding or another sign-in does not change the binding status', async () => {
  app.service.faults.add({ path: '/login/phoneStatus', times: 2, delay: 40 })
  const old = fetchPhoneBindingStatusOnce()
  // This happens while the answer is delayed. It replaces the status that the request saw at its
  // start, so the late answer is dropped.
  markPhoneBound('138****0007')
  await old
  expect(phoneBindingStatus.get()).toMatchObject({ bound: true, phone: '138****0007' })

  const older = fetchPhoneBindingStatusOnce()
  await app.signIn('13800000001')
  // The older request is still running but no longer current, so this call doesn't join it.
  const newer = fetchPhoneBindingStatusOnce()
  expect((await newer)?.phone).toBe('138****0001')
  // Waits for the outdated answer as well, so that the last check would notice if it had replaced
  // the newer one.
  await older
  expect(phoneBindingStatus.get()?.phone).toBe('138****0001')
})
