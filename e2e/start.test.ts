import { readdirSync } from 'node:fs'
import { extname } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import { startBuiltServer } from './builtServer'
import { openApp, test } from './kit'

const pathOf = (page: { url(): string }) => new URL(page.url()).pathname

test('the built app leads a new user from the privacy consent through sign-in and guide to the home page', async ({
  page,
}) => {
  const server = await startBuiltServer()
  onTestFinished(server.stop)
  const refused: string[] = []
  page.on('response', (answer) => answer.status() >= 400 && refused.push(answer.url()))

  await page.goto(server.url)
  await page.getByTestId('privacy-consent-agree').waitFor()
  expect(await server.readRequests()).toEqual([])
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
  expect([refused, (await server.readRequests()).filter(({ wrong }) => wrong)]).toEqual([[], []])

  const files = readdirSync('dist/app', { recursive: true, encoding: 'utf8' }).filter((name) => extname(name))
  for (const [kind, file] of new Map(files.map((name) => [extname(name), name]))) {
    // index.html isn't served under its own name
    if (file === 'index.html') continue
    const answer = await fetch(`${server.url}/${file}`)
    expect([kind, answer.status]).toEqual([kind, 200])
  }
})

test('the user stays signed in after a reload', async ({ page, service }) => {
  await openApp({ page, service })
  const card = page.getByRole('article').first()
  // Chromium mixes up the tab's history if the app adds an entry during a reload, as it does when the home page opens.
  await card.waitFor()
  await page.reload()
  await card.waitFor()
  expect(pathOf(page)).toBe('/home')
})

test('a banned user is signed out, and the sign-in page explains why', async ({ page, service }) => {
  await openApp({ page, service }, { phone: '13800000003', seconds: 60 })
  await page.waitForURL('**/loginPage')
  await page.getByTestId('ban-notice').waitFor()
  expect(service.seen.filter(({ path }) => path === '/login/refresh')).toHaveLength(1)
})
