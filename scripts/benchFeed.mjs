import { swipe } from './benchChat.mjs'
import { middleTimes, timeFrames } from './processorTime.mjs'

const POSTS = 500
const ROUNDS = 3
const SWIPES = 8

/** Each with a picture of its own. Photos cost the page's own thread far less than the stand-in's drawings. */
async function writePosts(service, { page }) {
  await page.goto('/media/agents/10001.jpg')
  const photo = new Blob([await page.screenshot({ type: 'jpeg' })], { type: 'image/jpeg' })
  const { posts, people, agents, uploads } = service.state
  const samples = [...posts.values()]
  posts.clear()
  for (let place = 0; place < POSTS; place++) {
    const id = String(800_000 + place)
    const pictureUrl = `/media/scenes/${id}.jpg`
    uploads.set(pictureUrl, photo)
    const createdAt = Date.now() - place * 60_000
    posts.set(id, { ...samples[place % samples.length], id, pictureUrl, createdAt, isPinned: false })
  }
  for (const { avatarUrl } of [...people.values(), ...agents.values()]) uploads.set(avatarUrl, photo)
}

/** How smooth the community scrolls, at its top and in the middle of all posts, and what it leaves in memory. */
export async function measureFeed({ service, browser, openPhone, slowdown }) {
  const phone = await openPhone({ user: '13800000001' })
  const { page, devtools } = phone
  await writePosts(service, phone)
  await page.goto('/home')
  await page.getByText('广场', { exact: true }).click()
  await page.getByRole('tab', { name: '社区' }).click()
  await page.getByTestId('post-800000').waitFor()
  const list = page.getByTestId('discover')

  const readMemory = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
  }
  const scroll = async () => {
    for (let count = 0; count < SWIPES; count++) {
      await swipe(devtools, 700, 150)
      await page.waitForTimeout(250)
    }
  }
  const measure = async () => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
    const rounds = []
    for (let round = 0; round < ROUNDS; round++) rounds.push(await timeFrames(browser, page, scroll))
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    return middleTimes(rounds)
  }

  const before = await readMemory()
  const first = await measure()
  while ((await page.getByText('— 没有更多了 —').count()) === 0) {
    await list.evaluate((element) => element.scrollTo(0, element.scrollHeight))
    await page.waitForTimeout(100)
  }
  const after = await readMemory()
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight / 2))
  await page.waitForTimeout(1000)
  const middle = await measure()
  await phone.close()
  return { first, middle, before, after }
}
