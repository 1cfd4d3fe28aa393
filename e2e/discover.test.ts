/*
 * Follows one user through the discovery tab: filters narrow the agents to one, hiding it empties
 * the list, and a reset brings the others back. The second half searches for a story, opens it and
 * returns, then checks that search and scroll position outlive both the story page and a change of
 * tab. It ends with a reload on this tab.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user filters agents, hides one and opens a story, and the list keeps its search and scroll position', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  // The wait begins before the tab is opened, so a quick response can't be missed.
  const tags = page.waitForResponse('**/model/discovery-tags')
  await page.getByText('广场', { exact: true }).click()
  await page.getByText('性别', { exact: true }).click()
  await page.getByRole('radio', { name: '女', exact: true }).click()
  // before the tags have loaded, a tap only shows a message
  await (await tags).finished()
  await page.getByText('标签', { exact: true }).click()
  await page.getByPlaceholder('搜索标签').fill('推')
  await page.getByRole('radio', { name: '推理' }).click()
  const cards = page.getByRole('article')
  // Both filters together leave a single agent, which is why hiding it below leads to the empty
  // message.
  await expect.poll(() => cards.count()).toBe(1)

  await page.getByTestId('agent-more-10002').click()
  await page.getByRole('menuitem', { name: '不感兴趣' }).click()
  await page.getByText('没有匹配当前条件的智能体').waitFor()
  await page.getByText('重置筛选').last().click()
  await expect.poll(() => cards.count()).toBeGreaterThan(9)

  await page.getByRole('tab', { name: '故事' }).click()
  await page.getByPlaceholder('搜索故事、介绍或作者').fill('账本')
  await page.getByText('猫先生的账本').click()
  await expect.poll(() => new URL(page.url()).pathname).toMatch(/^\/stories\/\d+$/)
  await page.goBack()
  // only in the list, because the story's page with the same title is still closing
  const list = page.getByTestId('discover')
  await list.getByText('猫先生的账本').waitFor()
  // The closing story page must be gone before the list is scrolled and measured.
  await page.getByTestId('story-detail').waitFor({ state: 'detached' })

  const place = () => list.evaluate((element) => element.scrollTop)
  await list.evaluate((element) => element.scrollTo(0, 120))
  await page.getByText('我的', { exact: true }).click()
  // Without this wait, the check for 120 could pass on a list that had never been hidden.
  await list.waitFor({ state: 'hidden' })
  await page.getByText('广场', { exact: true }).click()
  await expect.poll(place).toBe(120)
  await list.getByText('猫先生的账本').waitFor()

  // the other tabs are still below this one
  await page.getByText('首页', { exact: true }).click()
  await page.getByTitle('搜索').click()
  await page.waitForURL('**/searchPage')

  await page.goBack()
  await page.getByText('广场', { exact: true }).click()
  await page.reload()
  // The button for a new story shows that the reload came back to this tab.
  await page.getByText('创建故事', { exact: true }).waitFor()
})
