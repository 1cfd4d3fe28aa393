import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user buys coins on the payment page and exchanges them for energy', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/recharge' })
  const purse = service.state.people.get('20001')?.purse
  const [copper = 0, energy = 0] = [purse?.copper, purse?.energy]
  await page.getByTestId('recharge-amount-6').tap()
  const [payment] = await Promise.all([page.waitForEvent('popup'), page.getByTestId('recharge-pay').tap()])
  await payment.locator('#pay').click()
  await payment.getByText('支付成功').waitFor()
  await payment.close()
  await page.getByText('去兑换能量').tap()
  await page.waitForURL('**/energyPage?tab=exchange')
  await page.getByText('全部').tap()
  await page.getByText('确认兑换').tap()
  await page.getByText(`兑换成功，+${copper + 1200} 能量`).waitFor()
  expect([purse?.copper, purse?.energy]).toEqual([0, energy + copper + 1200])
})
