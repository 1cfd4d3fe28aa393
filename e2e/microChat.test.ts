import { expect } from 'vitest'
import { openApp, test } from './kit'

test('a chat in the messenger: read, say something, watch the replies come, leave half a sentence', async ({
  page,
  service,
}) => {
  const [friend] = service.state.phone.friendsOf('20001')
  const location = `/dezIVChat?model_id=${friend?.agent.id}`
  await openApp({ page, service }, { location })
  await page.getByText('姜茶在炉子上').waitFor()
  const input = page.getByTestId('micro-chat-input')
  await input.fill('#手误 我到巷口了')
  await page.getByTestId('send').click()
  expect(await input.inputValue()).toBe('')
  await page.getByText('我再想你。').waitFor()
  await page.getByText('沈砚撤回了一条消息').waitFor()
  await page.getByText('我在想你。').waitFor()

  // half a sentence stays, and words that were refused come back in front of it
  await input.fill('#拒绝 500')
  await page.getByTestId('send').click()
  await page.getByText('发送失败').first().waitFor()
  expect(await input.inputValue()).toBe('#拒绝 500')
  await input.fill('今晚')
  await page.goto('/home')
  await page.goto(location)
  await expect.poll(() => input.inputValue()).toBe('今晚')
})
