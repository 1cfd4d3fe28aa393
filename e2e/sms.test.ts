import { expect } from 'vitest'
import { openApp, test } from './kit'

test('a text message to a friend is answered', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simPhone' })
  await page.getByRole('button', { name: '短信' }).tap()
  await page.getByLabel('新建短信').first().tap()
  const friend = page.getByTestId('sms-thread').getByText(/^129\d{8}$/)
  const number = (await friend.last().textContent()) ?? ''
  await friend.last().tap()
  await page.getByRole('textbox', { name: '短信', exact: true }).fill('雨停了吗？')
  await page.getByLabel('发送短信').tap()
  await page.getByTestId('sms-thread').getByText(number).waitFor()
  const answer = page.getByRole('log').getByRole('paragraph').last()
  await expect.poll(() => answer.textContent()).not.toBe('雨停了吗？')
  const words = (await answer.textContent()) ?? ''
  await page.getByLabel('返回短信').tap()
  await page.getByTestId('sms-list').getByText(words).waitFor()
})
