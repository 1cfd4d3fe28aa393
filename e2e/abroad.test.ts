/*
 * Checks that a letter due tomorrow shows 08:00 in the sent folder although the browser is set to
 * New York time. The letter is written, sealed and posted through the page and then reopened from
 * the list.
 */
import { openApp, test } from './kit'

test('delivery times of letters are shown in China time on a phone in another time zone', async ({ page, service }) => {
  const browser = await page.context().newCDPSession(page)
  // Set before the app opens, so no page code can have read the machine's own zone first.
  await browser.send('Emulation.setTimezoneOverride', { timezoneId: 'America/New_York' })
  await openApp({ page, service }, { location: '/simTimeMail' })
  await page.getByTestId('write-letter').click()
  await page.getByTestId('recipient-10001').click()
  await page.getByTestId('letter-subject').fill('给早晨')
  await page.getByTestId('letter-body').fill('窗台上的雪还没化。')
  await page.getByTestId('delivery-TOMORROW').click()
  await page.getByTestId('seal-letter').click()
  await page.getByTestId('post-letter').click()
  await page.getByTestId('folder-SENT').click()
  await page.getByText('给早晨', { exact: true }).click()
  await page.getByText(/预计.* 08:00/).waitFor()
})
