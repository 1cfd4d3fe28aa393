import { expect } from 'vitest'
import { openApp, test } from './kit'

const pathOf = (page: { url(): string }) => new URL(page.url()).pathname

test('the first start: consent, launch, sign-in, guide and home', async ({ page, service }) => {
  await page.goto('/')
  await page.getByTestId('privacy-consent-agree').waitFor()
  expect(service.seen).toEqual([])
  await page.getByTestId('privacy-consent-agree').click()
  await page.getByText('TIDE · WELL').waitFor()
  await page.waitForURL('**/loginPage')

  await page.getByTestId('login-adult-confirmation-checkbox').click()
  await page.getByTestId('login-legal-consent-checkbox').click()
  await page.getByTestId('login-phone-input').fill('+86 138 0000 0001')
  await page.getByTestId('login-send-sms-code').click()
  await page.getByText('s 后重发').waitFor()
  await page.getByTestId('login-sms-code-input').fill('123456')
  await page.getByTestId('login-submit').click()

  await page.waitForURL('**/guide')
  await page.getByRole('button', { name: '跳过' }).click()
  await page.waitForURL('**/home')
  await page.goBack()
  expect(pathOf(page)).not.toBe('/loginPage')
})

test('somebody signed in stays so over a restart', async ({ page, service }) => {
  await openApp({ page, service })
  await page.waitForURL('**/home')
  await page.reload()
  await page.waitForFunction(() => document.getElementById('root')?.textContent)
  expect(pathOf(page)).toBe('/home')
})

test('a refused session ends on the sign-in page, which says why', async ({ page, service }) => {
  await openApp({ page, service }, { phone: '13800000003', seconds: 60 })
  await page.waitForURL('**/loginPage')
  await page.getByTestId('ban-notice').waitFor()
  expect(service.seen.filter(({ path }) => path === '/login/refresh')).toHaveLength(1)
})
