/*
 * Follows one user who asks an agent for the phone, pays for a report, finds it again in the
 * records and opens a map. The steps build on each other, since each begins on the page where the
 * last one ended.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test("the user pays for a report from an agent's phone and finds it in the records, and a map shows its tiles", async ({
  page,
  service,
}) => {
  // Pages underneath may have a back button too, so the last one is taken.
  const goBack = () => page.getByRole('button', { name: '返回' }).last().click()
  await openApp({ page, service }, { location: '/dezIVCheckIn?model_id=10001' })
  await page.getByTestId('ask-for-phone').click()
  await page.getByText('还能看 10 分钟').waitFor()

  await page.getByTestId('app-MUSIC').click()
  await page.getByRole('button', { name: '确认查询' }).click()
  await page.getByText('单曲循环 37 遍').waitFor()
  await goBack()
  expect(service.state.people.get('20001')?.purse.energy).toBe(1270)

  await page.getByTestId('checkup-records').click()
  await page.getByTestId('record-succeeded').first().click()
  await page.getByText('最近播放').waitFor()
  await goBack()
  // Until the closed record is gone, its back button would still be the last one and take the next
  // click.
  await page.getByText('最近播放').waitFor({ state: 'detached' })
  await goBack()

  // the real map comes with its tiles
  await page.getByTestId('app-LOCATION').click()
  await page.getByText('查看上次的结果').click()
  await page.getByText('GS(2023)336号 · 天地图').waitFor()
  await page.locator('.leaflet-tile-loaded').first().waitFor()
})
