/*
 * Follows one chat from a pushed notice through its settings and into its archives. A line seen at
 * the start serves as the mark of the first conversation: it must be back after a new conversation
 * was begun and the old one chosen again.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

const AGENT = '10001'

test('in the chat settings, the user turns on real time, sets a constraint and switches between archives', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  const notice = { type: 'chat_message', model_id: AGENT, sender_name: '沈砚', content: '灯还亮着。' }
  // Pushes again until the service returns something truthy, as the page may not be listening yet
  // right after it opens.
  await expect.poll(() => service.push('20001', notice)).toBeTruthy()
  await page.getByRole('button', { name: '灯还亮着。' }).click()
  const messages = page.getByTestId('chat-message')
  await page.getByText('你每天都守到这么晚吗？').waitFor()
  const openDrawer = () => page.getByRole('button', { name: '聊天设置' }).click()

  await openDrawer()
  await page.getByTestId('companion-real-time').click()
  await page.getByText('已开启 · ta 知道现在的日期、星期和几点').waitFor()
  await page.getByTestId('chat-constraint').click()
  await page.getByTestId('constraint-field').fill('少用反问')
  await page.getByRole('button', { name: '保存' }).click()
  // The sheet must be gone before the drawer beneath it is used again.
  await page.getByTestId('constraint-sheet').waitFor({ state: 'detached' })

  await page.getByTestId('chat-archives').click()
  await page.getByTestId('archive-new').click()
  await page.getByTestId('archive-name-confirm').click()
  // sheet and drawer have closed, and the new chat is empty
  await page.getByTestId('chat-settings').waitFor({ state: 'detached' })
  // One message element is expected in the new chat, not zero. Polling allows for the old messages
  // still being on screen for a moment.
  await expect.poll(() => messages.count()).toBe(1)

  await openDrawer()
  await page.getByTestId('chat-archives').click()
  await page.getByRole('button', { name: /最初的对话 / }).click()
  await page.getByRole('button', { name: '切换', exact: true }).click()
  await page.getByText('你每天都守到这么晚吗？').waitFor()
})
