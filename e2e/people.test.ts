import { expect } from 'vitest'
import { openApp, test } from './kit'

test('unfollowing an author on their page updates the list of followed authors and the count on the profile', async ({
  page,
  service,
}) => {
  await openApp({ page, service })
  await page.getByText('我的', { exact: true }).click()
  await page.getByLabel('设置').click()
  await expect.poll(() => new URL(page.url()).pathname).toBe('/setting')
  await page.goBack()

  await page.getByText('关注', { exact: true }).click()
  await page.getByText('青梧').click()
  await page.getByTestId('author-follow').click()
  await page.getByText('关注', { exact: true }).last().waitFor()
  expect(service.state.people.get('20001')?.follows.has('20002')).toBe(false)

  await page.locator('[data-location="/authorPage"]').getByText('林惊蛰').click()
  await page.locator('[data-location="/modelInfo"]').getByLabel(/^喜欢/).click()
  await expect.poll(() => service.state.agents.get('10002')?.likedBy.has('20001')).toBe(true)
  await page.getByTestId('agent-info-header-enter').click()
  await expect.poll(() => new URL(page.url()).pathname).toBe('/chat')
  await page.goBack()
  await page.goBack()
  await page.goBack()
  // the change on the author's page also shows in this row
  await page.locator('li', { hasText: '青梧' }).getByRole('button', { name: '关注', exact: true }).waitFor()
  await page.goBack()
  await page.locator('button', { hasText: '关注' }).getByText('4', { exact: true }).waitFor()
})

test('going back with unsaved profile changes asks first, and a saved name appears on the profile', async ({
  page,
  service,
}) => {
  await openApp({ page, service })
  await page.getByText('我的', { exact: true }).click()
  await page.getByLabel('编辑资料').click()
  await page.getByLabel('昵称').fill('晚风有回信')
  await page.goBack()
  await page.getByText('放弃修改？').waitFor()
  await page.getByText('取消', { exact: true }).click()
  await page.getByText('保存', { exact: true }).click()
  await page.getByText('晚风有回信').first().waitFor()
  expect(service.state.people.get('20001')?.name).toBe('晚风有回信')
})

test('a long press on an own agent offers to pin it, and does not open it', async ({ page, service }) => {
  await openApp({ page, service })
  await page.getByText('我的', { exact: true }).click()
  const card = page.getByText('宋晚舟')
  await card.scrollIntoViewIfNeeded()
  await card.hover()
  await page.mouse.down()
  await page.getByTestId('my-agent-pin').waitFor()
  await page.mouse.up()
  await page.getByTestId('my-agent-pin').click()
  await page.getByText('置顶', { exact: true }).waitFor()
  expect([new URL(page.url()).pathname, service.state.agents.get('10025')?.pinnedAt === undefined]).toEqual([
    '/home',
    false,
  ])
})
