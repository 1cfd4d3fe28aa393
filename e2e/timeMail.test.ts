import { expect } from 'vitest'
import { openApp, test } from './kit'

test('an unsent letter is restored, is paid for once when it is sent, and gets a reply', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simTimeMail' })
  await page.getByTestId('write-letter').click()
  await page.getByTestId('recipient-10001').click()
  await page.getByTestId('letter-subject').fill('给冬天')
  await page.getByTestId('letter-body').fill('路灯亮得越来越早了。')
  // the letter is still there after leaving the desk
  await page.getByLabel('关闭写信页').click()
  await page.getByTestId('write-letter').click()
  await page.getByText('已恢复上次没寄出的信').waitFor()
  const energy = service.state.people.get('20001')?.purse.energy ?? 0
  await page.getByTestId('seal-letter').click()
  await page.getByTestId('post-letter').click()
  await page.getByText('信件已经寄出').waitFor()
  expect(service.state.people.get('20001')?.purse.energy).toBe(energy - 50)
  await page.getByTestId('folder-SENT').click()
  await page.getByText('给冬天', { exact: true }).click()
  await page.getByText('正在写回信').waitFor()
})
