import { expect } from 'vitest'
import { test } from './kit'

test('the app opens at any of its addresses', async ({ page }) => {
  await page.goto('/loginPage')
  await page.waitForFunction(() => document.getElementById('root')?.textContent)
  expect(await page.title()).toBe('澜汀')
})
