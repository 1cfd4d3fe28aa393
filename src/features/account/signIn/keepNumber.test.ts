/*
 * Checks how long a typed number outlives its page, by opening one form after another. Each form
 * has a new desk, so a number it shows without typing comes from what keepNumber stored.
 */
import { expect, test, vi } from 'vitest'
import { openTestPage } from '@/core/testPage'
import { keepNumber } from './keepNumber'
import { createSignInDesk } from './signInDesk'

async function openForm() {
  const page = openTestPage()
  const { state, fields } = createSignInDesk(page)
  // Waits until a stored number has been restored, so the tests can read the fields directly.
  await keepNumber(page, { state, fields })
  return { page, state, fields }
}

test('a typed number is still there when the app opens again, until the user has signed in', async () => {
  const first = await openForm()
  first.fields.patch({ phone: '13800000004' })
  first.page.close()
  const second = await openForm()
  expect(second.fields.get().phone).toBe('13800000004')
  second.state.patch({ status: 'success' })
  second.page.close()
  expect((await openForm()).fields.get().phone).toBe('')
})

test('a number that was typed long ago is not shown to whoever opens the app next', async () => {
  const first = await openForm()
  first.fields.patch({ phone: '13800000004' })
  first.page.close()
  const now = Date.now()
  // Eleven minutes is just past the limit of ten that keepNumber allows.
  vi.spyOn(Date, 'now').mockReturnValue(now + 11 * 60_000)
  expect((await openForm()).fields.get().phone).toBe('')
  vi.restoreAllMocks()
})
