/*
 * Checks the home page in two ways. The first test likes and hides an agent, then asks for another
 * batch and reads the request that the service received. The second compares a reload, which keeps
 * the open tab, with a new visit, which doesn't.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('on the home page, the user likes an agent, hides it, loads another batch and opens an agent', async ({
  page,
  service,
}) => {
  // Must come before the likes are read: an agent that is already liked would lose a like by the
  // tap instead of gaining one.
  service.state.agents.get('10001')?.likedBy.clear()
  await openApp({ page, service }, { location: '/home' })
  const card = page.getByRole('article', { name: '沈砚' })
  const likes = service.state.agents.get('10001')?.likes ?? 0
  await card.getByRole('button', { name: `喜欢 ${likes}` }).tap()
  await card.getByRole('button', { name: `喜欢 ${likes + 1}` }).waitFor()

  await page.getByTestId('feed-more-10001').tap()
  await page.getByRole('menuitem', { name: '不感兴趣' }).tap()
  await expect.poll(() => card.count()).toBe(0)

  await page.getByRole('button', { name: '换一批' }).tap()
  // Looks up the latest request again at each poll, because the tap returns before the service has
  // seen it.
  const asked = () => service.seen.filter(({ path }) => path === '/model/random-list').at(-1)?.query
  await expect.poll(asked).toMatchObject({ recommendation_batch: '1', page: '1' })
  await page.getByTestId('home-feed-enter').first().tap()
  await expect.poll(() => new URL(page.url()).pathname).not.toBe('/home')
})

test('a reload keeps the open tab, and a new visit starts on the first tab', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/home' })
  await page.getByText('广场', { exact: true }).tap()
  const square = page.getByRole('tab', { name: '精选' })
  await page.getByRole('tab', { name: '社区' }).tap()
  await page.getByTestId('publish_fab').waitFor()
  await page.reload()
  await page.getByTestId('publish_fab').waitFor()
  await page.goto('/searchPage')
  await page.goto('/home')
  // An empty page has no tabs either, so the count of 0 only means something once an agent is
  // shown.
  await page.getByRole('article').first().waitFor()
  expect(await square.count()).toBe(0)
})
