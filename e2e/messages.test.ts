import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user reads and pins a chat, then finds and exports the chat of a delisted agent', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await page.getByText('消息', { exact: true }).click()
  const row = page.getByTestId('chat_10001')
  await row.getByLabel('1 条未读').waitFor()
  await row.click()
  await expect.poll(() => new URL(page.url()).pathname).toBe('/chat')
  await page.getByTestId('chat-messages').waitFor()
  await page.goBack()
  await row.getByLabel('1 条未读').waitFor({ state: 'detached' })

  await row.click({ button: 'right' })
  await page.getByTestId('chat-row-action-pin').click()
  await page.getByText('置顶', { exact: true }).waitFor()

  const search = page.getByRole('button', { name: '搜索', exact: true })
  await search.click()
  await page.getByPlaceholder('搜索聊天或角色').fill('沈砚')
  await page.goBack()
  await search.click()
  await page.getByPlaceholder('搜索聊天或角色').fill('电台')
  await page.getByTestId('delisted-chat-row-10990').first().click()
  const messages = page.getByTestId('delisted-chat-list')
  await messages.getByText('晚安，听众朋友').waitFor()
  const readBack = () =>
    messages.evaluate((list) => {
      list.scrollTop = -1e6
      return list.textContent.match(/AI生成/g)?.length
    })
  await expect.poll(readBack).toBe(65)

  await page.getByTestId('delisted-chat-export').click()
  await page.getByTestId('chat-export-button-ORDINARY-10990').click()
  const download = page.waitForEvent('download')
  await page.getByTestId('chat-export-save').click()
  expect((await download).suggestedFilename()).toMatch(/^聊天记录_雾港电台_\d{8}_\d{4}\.txt$/)
})
