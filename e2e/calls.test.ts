import { expect } from 'vitest'
import { openCallsIn } from '#service/features/phone/calls'
import { openApp, test } from './kit'

test('a number is dialled, the call opens, and hanging up ends it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simPhoneDialer' })
  await page.getByText('拨号键盘').click()
  for (const digit of '12900010001') await page.getByRole('button', { name: digit, exact: true }).click()
  await page.getByRole('button', { name: '呼叫', exact: true }).click()
  const call = page.getByTestId('call')
  await call.getByText('12900010001').waitFor()
  expect(openCallsIn(service.state).size).toBe(1)
  await call.getByTestId('hang-up').click()
  await page.getByText('最近通话').waitFor()
  await expect.poll(() => openCallsIn(service.state).size).toBe(0)
})
