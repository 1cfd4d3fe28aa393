import { expect } from 'vitest'
import { openApp, test } from './kit'

test('a guest sees pending dialogs one at a time, and the third only after returning to the home page', async ({
  page,
  service,
}) => {
  // no check-in dialog, which could open in the middle of this test on a busy machine
  service.faults.add({ path: '/user/getDayGet', refuse: { code: 500 } })
  await openApp({ page, service }, { phone: '20051' })
  // fails if there are two dialogs at once
  const button = page.getByRole('button', { name: /先逛逛|确认已阅读|稍后再看/ })
  const told: (string | null)[] = []
  const hear = async () => {
    told.push(await button.getAttribute('aria-label'))
    await button.tap()
  }
  await hear()
  await hear()
  await page.getByRole('button', { name: '搜索' }).first().tap()
  await page.waitForURL((url) => url.pathname !== '/home')
  await page.goBack()
  await hear()
  // in any order
  expect(told.toSorted()).toEqual(['先逛逛', '确认已阅读', '稍后再看'].toSorted())
})

test('a notice opens its page, back does not close an urgent notice, and pressing back twice leaves the app', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await expect.poll(() => service.push('20001', { type: 'system_notice', title: '审核通过' })).toBe(1)
  await page.getByText('审核通过').tap()
  await page.waitForURL('**/systemMessage')
  await page.goBack()
  await page.waitForURL('**/home')
  service.push('20001', { type: 'urgent_notice', title: '停机维护' })
  // exact, because the closing list has a message with a similar title
  await page.getByRole('heading', { name: '停机维护', exact: true }).waitFor()
  await page.goBack()
  await page.getByRole('button', { name: '确认已阅读' }).tap()
  await page.getByRole('heading', { name: '停机维护', exact: true }).waitFor({ state: 'detached' })
  expect(await page.getByTestId('home-exit-hint').count()).toBe(0)
  await page.goBack()
  await page.getByTestId('home-exit-hint').waitFor()
  await page.goBack()
  await page.waitForURL('about:blank')
})

test('a banner for the page that is already open does not open that page twice', async ({ page, service }) => {
  const [friend] = service.state.phone.friendsOf('20001')
  await openApp({ page, service }, { location: '/home' })
  for (let times = 0; times < 2; times++) {
    const news = { type: 'deziv_spark', title: `第${times}次点亮`, modelId: friend?.agent.id }
    await expect.poll(() => service.push('20001', news)).toBe(1)
    await page.getByText(news.title).tap()
    await page.waitForURL('**/dezIVSpark')
    await page.getByText(news.title).waitFor({ state: 'detached' })
  }
  await page.goBack()
  await page.waitForURL('**/home')
})

test('a banner tapped during an urgent notice opens its page only after the notice is confirmed', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await expect.poll(() => service.push('20001', { type: 'urgent_notice', title: '停机维护' })).toBe(1)
  await page.getByText('停机维护').waitFor()
  service.push('20001', { type: 'system_notice', title: '审核通过' })
  await page.getByTestId('in-app-banner').getByRole('button').tap()
  await page.getByTestId('in-app-banner').waitFor({ state: 'detached' })
  expect(new URL(page.url()).pathname).toBe('/home')
  await page.getByRole('button', { name: '确认已阅读' }).tap()
  await page.waitForURL('**/systemMessage')
})

test('the reminder to take a break covers the page, and back does not close it', async ({ page, service }) => {
  await page.goto('/__stand-in')
  await page.evaluate(() => {
    localStorage.setItem('ai_usage_reminder_accumulated_ms', String(2 * 3_600_000))
    localStorage.setItem('ai_usage_reminder_last_active_ms', String(Date.now()))
  })
  // a simple page, which reacts in time even on a busy machine
  await openApp({ page, service }, { location: '/userAgreement' })
  await page.getByText('你已累计使用 2 小时').waitFor()
  await page.getByRole('heading', { name: '用户协议', includeHidden: true }).first().waitFor()
  await page.goBack()
  await page.getByTestId('ai-usage-reminder-confirm').tap()
  await page.getByTestId('ai-usage-reminder-dialog').waitFor({ state: 'detached' })
  expect(new URL(page.url()).pathname).toBe('/userAgreement')
})
