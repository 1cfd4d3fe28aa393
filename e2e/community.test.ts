/*
 * Drives the community pages in a browser against a service whose state the tests can read and
 * change directly. Each test opens the app through the kit, acts by clicking and typing, then
 * waits for visible text before the next step. Where the screen isn't enough, the service's posts
 * and purses are checked or edited, so the page and the stored data have to agree. In the first
 * test the order matters, as the reply, the reload and the notice all build on the post and
 * comments made before them.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user votes, publishes a post, comments and replies, and opens a comment from its notice', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await page.getByText('广场', { exact: true }).click()
  await page.getByRole('tab', { name: '社区' }).click()
  await page.getByRole('button', { name: '怕水的摆渡人' }).click()
  await page.getByLabel('你的选择').waitFor()

  await page.getByTestId('publish_fab').click()
  await page.getByTestId('post-agent-candidate-10001').click()
  await page.getByTestId('post-text').fill('今晚的书店开到很晚')
  await page.getByTestId('post-publish').click()
  const card = page.getByRole('article').filter({ hasText: '今晚的书店开到很晚' })
  // The click lands at an offset from the button's top left corner instead of its centre, which is
  // where Playwright would click otherwise.
  await card.getByRole('button', { name: '查看晚风有信的帖子' }).click({ position: { x: 40, y: 90 } })

  await page.getByTestId('comment-input').fill('给自己留一盏灯')
  await page.getByTestId('comment-send').click()
  await page.getByText('给自己留一盏灯').waitFor()
  await page.getByRole('button', { name: '回复晚风有信' }).first().click()
  await page.getByTestId('comment-input').fill('也给你')
  await page.getByTestId('comment-send').click()
  await page.getByText('也给你').waitFor()
  const post = [...service.state.posts.values()].find(({ text }) => text === '今晚的书店开到很晚')
  // The arrays must match in length, so a comment or reply stored twice fails here, while further
  // fields of each entry are ignored.
  expect(post?.comments).toMatchObject([{ text: '给自己留一盏灯', replies: [{ text: '也给你' }] }])
  // Reloading drops what the page held in memory, so the comment has to be loaded again to appear.
  await page.reload()
  await page.getByText('给自己留一盏灯').waitFor()

  // Flattens the comments of all posts, because the comment wanted next belongs to a post that
  // this test didn't create.
  const comments = [...service.state.posts.values()].flatMap((one) => one.comments)
  // the newest, so that its notice is the first
  Object.assign(comments.find(({ text }) => text === '明天有风，适合晾。') ?? {}, { createdAt: Date.now() })
  await page.goto('/commentNoticePage')
  await page.getByText('明天有风，适合晾。').click()
  await page.locator('[data-highlighted]').getByText('明天有风，适合晾。').waitFor()
})

test('the user sends a red packet in the comments, and takes coins from another one', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/agentComment?model_id=10001' })
  await page.getByTestId('red-packet-offer').click()
  await page.getByTestId('red-packet-amount-field').fill('20')
  await page.getByTestId('red-packet-count-field').fill('2')
  await page.getByTestId('red-packet-send').click()
  await page.getByText('这是你发的红包').waitFor()
  // The balance is read once, without polling, so it must follow the wait for the sent packet. The
  // exact figure also depends on the coins the user starts with.
  expect(service.state.people.get('20001')?.purse.copper).toBe(240)

  await page.goto('/agentComment?model_id=10002')
  await page.getByTestId('red-packet-card').click()
  await page.getByTestId('red-packet-open').click()
  await page.getByTestId('red-packet-amount').waitFor()
  await page.getByText('关闭', { exact: true }).click()
  // The pattern accepts any whole number, so the test doesn't depend on how large the share is.
  await page.getByText(/^你抢到 \d+ 铜币$/).waitFor()
})

test('a comment stays visible above the keyboard while the user replies, and a sent comment scrolls into view', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/agentComment?model_id=10001' })
  const input = page.getByTestId('comment-input')
  const comments = page.locator('article[data-comment]')
  /** Whether the comment is visible between the title and the input. */
  const isSeen = async (comment: ReturnType<typeof comments.first>) => {
    // A comment that isn't rendered has no box and gets -1, which counts as not seen. With the
    // input at 360, a top edge of 319 passes and 320 fails.
    const top = (await comment.boundingBox())?.y ?? -1
    return top > 40 && top < ((await input.boundingBox())?.y ?? 0) - 40
  }
  await comments.nth(6).scrollIntoViewIfNeeded()
  await comments.nth(6).getByRole('button', { name: /^回复/ }).first().click()
  // The smaller viewport takes the place of an opened keyboard. It must shrink after the reply has
  // begun, since the comment being answered is what has to stay visible.
  await page.setViewportSize({ width: 390, height: 420 })
  await expect.poll(() => isSeen(comments.nth(6))).toBe(true)
  // Ends the reply, so that the next text is sent as a comment of its own.
  await page.getByLabel('取消回复').click()
  await input.fill('写在最上面')
  await page.getByTestId('comment-send').click()
  await expect.poll(() => isSeen(comments.filter({ hasText: '写在最上面' }))).toBe(true)
})
