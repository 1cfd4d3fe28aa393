/*
 * Walks through three account flows: resetting a forgotten password, ticking the two boxes that
 * the login asks for, and changing the phone number. Each flow is tapped through as a user would
 * do it, and its result is read from the page's address or layout, or from the service's state and
 * the requests it has seen.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user resets the password of one of several accounts and signs in with it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/loginPage', phone: null })
  await page.getByTestId('login-mode-switch').tap()
  await page.getByTestId('login-forgot-password').tap()
  // Typed with country code and spaces, while the sign-in below uses the bare 13800000002: both
  // must lead to the same accounts.
  await page.getByTestId('forgot-phone').fill('+86 138 0000 0002')
  await page.getByTestId('forgot-send').tap()
  await page.getByText('s 后重发').waitFor()
  await page.getByTestId('forgot-code').fill('123456')
  await page.getByTestId('forgot-password').fill('fresh12')
  await page.getByTestId('forgot-confirm').fill('fresh12')
  await page.getByTestId('forgot-submit').tap()
  await page.getByTestId('account-picker-item-20023').waitFor()
  // the account slides to where the button was, so a quick tap would count as a double tap
  await page.waitForTimeout(1000)
  await page.getByTestId('account-picker-item-20023').tap()
  await page.getByText('去登录').tap()

  await page.getByTestId('login-mode-switch').tap()
  await page.getByTestId('login-account-input').fill('13800000002')
  await page.getByTestId('login-password-input').fill('fresh12')
  await page.getByTestId('login-adult-confirmation-checkbox').tap()
  await page.getByTestId('login-legal-consent-checkbox').tap()
  await page.getByTestId('login-submit').tap()
  await page.waitForURL('**/home')
  // The address can change before the next request arrives, so the latest request is polled until
  // it comes from the account that was picked.
  await expect.poll(() => service.seen.at(-1)?.userId).toBe('20023')
})

test('the second box that an error asks for stays where it is while the user ticks the first one', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/loginPage', phone: null })
  const terms = page.getByTestId('login-legal-consent-checkbox')
  await page.getByTestId('login-submit').tap()
  await page.getByText('请确认已满18周岁').waitFor()
  // Measured while the first error is showing. Ticking the adult box replaces that error with the
  // one about the terms, and if this moved the second box, a quick next tap would miss it.
  const place = await terms.boundingBox()
  await page.getByTestId('login-adult-confirmation-checkbox').tap()
  await page.getByText('请先阅读并同意').waitFor()
  expect(await terms.boundingBox()).toEqual(place)
})

test('changing the phone number signs the user out, and back does not return to the settings', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/setting' })
  await page.getByText('手机号', { exact: true }).tap()
  await page.getByTestId('change-phone-old-send').tap()
  await page.getByText('s 后重发').waitFor()
  await page.getByTestId('change-phone-old-code').fill('123456')
  await page.getByTestId('change-phone-submit').tap()
  // The old number has to be confirmed with a code before the new one can be entered, and the same
  // submit button serves both steps.
  await page.getByTestId('change-phone-new').fill('13900000009')
  await page.getByTestId('change-phone-new-send').tap()
  await page.getByText('s 后重发').waitFor()
  await page.getByTestId('change-phone-new-code').fill('123456')
  await page.getByTestId('change-phone-submit').tap()
  await page.getByText('去登录').tap()
  await page.waitForURL('**/loginPage')
  expect(service.state.people.get('20001')?.phone).toBe('13900000009')
  // The login page must have taken the place of the settings in the history, or this step would
  // show them again to somebody who is signed out.
  await page.goBack()
  expect(page.url()).not.toContain('/setting')
})
