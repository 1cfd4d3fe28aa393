/*
 * Walks through the messenger's list in one go: search, draft, pin and removal. The steps build on
 * each other, since the draft written in the chat that was found later identifies its row.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user searches the conversations, sees a draft in the list, pins one and removes another', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/dezIV' })
  const rows = page.getByTestId(/^sim-qq-batch-conversation-/)
  const search = page.getByTestId('sim-qq-message-search')
  await search.fill('季老师 小节')
  await expect.poll(() => rows.count()).toBe(1)
  // A click needs exactly one match, so this works only after the search has left a single row.
  await rows.getByRole('button').click()
  await page.getByTestId('micro-chat-input').fill('再练一遍')
  await page.goBack()
  await page.getByText('[草稿] 再练一遍').waitFor()
  await page.getByTestId('sim-qq-message-search-clear').click()

  // The locator is evaluated at each use, so it still finds this row after pinning has moved it.
  const row = rows.filter({ hasText: '再练一遍' })
  await row.click({ button: 'right' })
  await page.getByTestId('conversation-togglePin').click()
  await row.getByLabel('已置顶').waitFor()
  expect(await rows.first().textContent()).toContain('季老师')

  await page.getByLabel('批量管理单聊').click()
  await rows.filter({ hasText: '陈皮' }).getByRole('button').first().click()
  await page.getByTestId('sim-qq-batch-remove').click()
  await page.getByTestId('sim-qq-batch-confirm').click()
  await rows.filter({ hasText: '陈皮' }).waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '通讯录' }).waitFor()
})
