/*
 * Takes one friendship from the list of chats to its end: the user gives the friend another name,
 * allows it to write first, hugs it and deletes it. The steps depend on each other, because the
 * new name is expected on the romance page and the hug's answer in the chat. The row found at the
 * start is used again to see that the friend is gone.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user renames a friend, lets it write on its own, hugs it and deletes it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/dezIV' })
  const row = page.getByTestId('sim-qq-batch-conversation-10001')
  await row.getByLabel('连续聊天').click()
  await page.getByTestId('spark-level-track').waitFor()
  await page.getByTestId('spark-page').getByLabel('返回').click()
  await row.getByRole('button').first().click()
  await page.getByLabel('好友设置').click()
  await page.getByTestId('friend-remark').click()
  await page.getByTestId('sim-qq-remark-input').fill('守夜人')
  await page.getByTestId('sim-qq-remark-save').click()
  await page.getByText('原名：沈砚').waitFor()
  await page.getByTestId('friend-proactive').click()
  await page.getByTestId('proactive-confirm').click()
  await page.getByText('每天约 2 次 · 2 能量/次').waitFor()
  await page.getByTestId('friend-settings').getByLabel('返回').click()

  await page.getByLabel('情侣等级').click()
  // The new name must also have reached this page, not only the settings.
  await page.getByText('我 × 守夜人').waitFor()
  await page.getByTestId('romance-action-HUG').click()
  // Only the first line is kept to look for in the chat. Splitting gives at least one part, so the
  // empty default just satisfies the type.
  const [answer = ''] = (await page.getByTestId('romance-reply').locator('p').innerText()).split('\n')
  await page.getByTestId('romance-page').getByLabel('返回').click()
  // it is also in the chat
  await page.getByTestId('micro-chat-messages').getByText(answer).waitFor()

  await page.getByLabel('好友设置').click()
  await page.getByTestId('friend-delete').click()
  await page.waitForTimeout(700)
  await page.getByTestId('friend-settings-confirm').click()
  // The locator searches anew at each poll, so it notices when the row disappears.
  await expect.poll(() => row.count()).toBe(0)
  await page.getByText('已删除好友').waitFor()
})
