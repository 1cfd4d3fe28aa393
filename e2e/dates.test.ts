/*
 * Takes one date from the invitation to its first answer, checking the price in the service's
 * purse and the progress on the page. Leaving for the map and coming back must keep that progress.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user invites an agent to a date, pays once, and can leave the date and continue it', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/simDate' })
  await page.getByTestId('place-BOOKSTORE').click()
  await page.getByTestId('invite-10001').click()
  await page.getByTestId('send-invitation').click()
  await page.getByTestId('depart').click()
  // Read just before the confirmation, so that earlier spending doesn't matter.
  const energy = service.state.people.get('20001')?.purse.energy ?? 0
  await page.getByTestId('confirm-depart').click()
  await page.getByTestId('date-choice').first().click()
  await page.getByText('1/20').waitFor()
  // Checked after the first answer, so a charge for that answer would show as well. From 500
  // energy, exactly 440 must remain.
  expect(service.state.people.get('20001')?.purse.energy).toBe(energy - 60)
  // the user can look at the map and return
  await page.getByLabel('返回赴约地图').click()
  await page.getByLabel('继续当前行程').click()
  await page.getByText('1/20').waitFor()
})
