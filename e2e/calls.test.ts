/*
 * Plays the phone dialler through the app in a browser and compares what the screen shows with the
 * calls that the service holds open. Each test opens the app at the dialler, and those that need a
 * call place it by tapping the digits. The service's state is read directly, so a call that only
 * vanished from the screen would still be noticed.
 */
import type { Page } from 'playwright'
import { expect } from 'vitest'
import { ALONE_MS, openCallsIn } from '#service/features/phone/calls'
import { openApp, test } from './kit'

async function dial(page: Page, number: string) {
  await page.getByText('拨号键盘').click()
  // Names must match exactly, or "1" would also match any other button whose name contains a 1.
  for (const digit of number) await page.getByRole('button', { name: digit, exact: true }).click()
  await page.getByRole('button', { name: '呼叫', exact: true }).click()
}

test('dialling a number starts a call, and hanging up ends it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simPhoneDialer' })
  await dial(page, '12900010001')
  const call = page.getByTestId('call')
  await call.getByText('12900010001').waitFor()
  expect(openCallsIn(service.state).size).toBe(1)
  await call.getByTestId('hang-up').click()
  await page.getByText('最近通话').waitFor()
  // Polls, because the screen may change before the service has closed the call.
  await expect.poll(() => openCallsIn(service.state).size).toBe(0)
})

test('a reload during a call ends it, so that it uses up no more voice time', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simPhoneDialer' })
  await dial(page, '12900010001')
  await page.getByTestId('call').getByText('12900010001').waitFor()
  await page.reload()
  // sooner than the service would notice by itself
  await expect.poll(() => openCallsIn(service.state).size, { timeout: ALONE_MS / 2 }).toBe(0)
})

test('the dial pad fits on a small phone whose browser shows its bars', async ({ page, service }) => {
  await page.setViewportSize({ width: 320, height: 460 })
  await openApp({ page, service }, { location: '/simPhoneDialer' })
  await page.getByText('拨号键盘').click()
  const call = await page.getByRole('button', { name: '呼叫', exact: true }).boundingBox()
  const tabs = await page.getByRole('button', { name: '通讯录' }).boundingBox()
  // The lower edge of the call button must lie above the tabs: with y 380 and height 60 it ends at
  // 440, so the tabs must begin further down.
  expect((call?.y ?? 0) + (call?.height ?? 0)).toBeLessThan(tabs?.y ?? 0)
})

test('when the voice time runs out in a call, the app offers to open the store', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simPhoneDialer' })
  const purse = service.state.people.get('20001')?.purse
  // Leaves 2 of the voice time, so that it runs out soon after dialling: from 30 it pays 28.
  purse?.pay('voice', purse.voice - 2, '通话')
  await dial(page, '12900010001')
  await page.getByTestId('voice-time-short').getByText('前往商店').click()
  await page.waitForURL('/store')
})
