/*
 * Tests friendships and posts between a user and the agents. The first test sends a request and
 * waits for the answer to show up without a reload. The second takes a post from draft to
 * deletion: it survives a reload, is published for one friend, and gets likes and a comment. The
 * list and the detail page must agree on these.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user finds an agent, sends a friend request, and the agent accepts it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/dezIVContacts' })
  await page.getByText('发现有趣的人').click()
  await page.getByTestId('sim-agent-discover-search-field').fill('诏狱')
  await page.getByText('裴照').click()
  await page.getByTestId('profile-add').click()
  await page.getByTestId('friend-request-words').fill('借一步说话')
  await page.getByTestId('send-friend-request').click()
  await page.getByText('好友申请已发送').waitFor()
  await page.getByText('申请已发送，等待对方验证').waitFor()
  // the page updates by itself when the agent has answered
  await page.getByTestId('profile-chat').waitFor()
  await page.getByTestId('friend-profile').getByLabel('返回').click()
  await page.getByTestId('find-friends').getByLabel('返回').click()
  // The address book must count the new friend, although the page was opened before the request.
  await page.getByText('已添加 7 位').waitFor()
})

test('a draft post survives a reload, and the user publishes it for one friend, comments on it and deletes it', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/dezIVDynamic' })
  await page.getByTestId('space-publish').click()
  await page.getByTestId('space-composer-text').fill('今天的云很低')
  // the unfinished post is kept across a restart
  await page.waitForTimeout(1000)
  await page.reload()
  // The draft is put back some time after the load, so the field is polled instead of read once.
  await expect.poll(() => page.getByTestId('space-composer-text').inputValue()).toBe('今天的云很低')
  await page.getByTestId('space-composer-visibility').click()
  await page.getByText('指定').click()
  await page.getByText('便利店小满').click()
  await page.getByText('完成').click()
  await page.getByText('仅 1 位智能体可见').waitFor()
  await page.getByTestId('space-composer-publish').click()
  // The locator searches by text at each use, so it serves for the likes, the comment and finally
  // the deletion.
  const post = page.getByTestId('space-post').filter({ hasText: '今天的云很低' })
  // The only friend who may see the post reacts to it, which shows that it reached that friend.
  await post.getByText('小满觉得很赞').waitFor()

  await post.getByText('今天的云很低').click()
  await page.getByTestId('dynamic-detail-like').click()
  await page.getByTestId('dynamic-detail-comment-input').fill('明天会下雨')
  await page.getByTestId('dynamic-detail-comment-send').click()
  await page.getByText('评论 1', { exact: true }).first().waitFor()
  await page.getByTestId('space-post-page').getByLabel('返回').click()
  // The second name comes from the like given on the detail page, so the list must have taken over
  // that change.
  await post.getByText('小满、晚风有信觉得很赞').waitFor()
  await post.getByText('明天会下雨').waitFor()
  await post.getByLabel('动态操作').click()
  await page.getByText('删除动态').click()
  // A search for part of a name would also match longer ones, such as 删除动态.
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect.poll(() => post.count()).toBe(0)
})
