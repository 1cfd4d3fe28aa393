import { expect } from 'vitest'
import { openApp, test } from './kit'

const pathOf = (page: { url(): string }) => new URL(page.url()).pathname

test('the first start shows the launch screen and ends on the sign-in page', async ({ page }) => {
  await page.goto('/')
  await page.getByText('TIDE · WELL').waitFor()
  await page.waitForURL('**/loginPage')
})

test('somebody signed in stays so over a restart', async ({ page, service }) => {
  await openApp({ page, service })
  await page.waitForURL('**/home')
  await page.reload()
  await page.waitForFunction(() => document.getElementById('root')?.textContent)
  expect(pathOf(page)).toBe('/home')
})

test('a refused session ends on the sign-in page', async ({ page, service }) => {
  await openApp({ page, service }, { phone: '13800000003', seconds: 60 })
  await page.waitForURL('**/loginPage')
  expect(service.seen.filter(({ path }) => path === '/login/refresh')).toHaveLength(1)
})
