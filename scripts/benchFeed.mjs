import { swipe } from './benchChat.mjs'
import { medianTimes, timeFrames } from './processorTime.mjs'

const MANY = 500
const ROUNDS = 3
const SWIPES = 8

/** A photo, because the stand-in's drawings take the main thread far more time. */
async function takePhoto({ page }) {
  await page.goto('/media/agents/10001.jpg')
  return new Blob([await page.screenshot({ type: 'jpeg' })], { type: 'image/jpeg' })
}

function showFaces({ state }, photo) {
  for (const { avatarUrl } of [...state.people.values(), ...state.agents.values()]) state.uploads.set(avatarUrl, photo)
}

/** Replaces all posts by many, each with its own picture. */
async function writePosts(service, phone) {
  const photo = await takePhoto(phone)
  const { posts, uploads } = service.state
  const samples = [...posts.values()]
  posts.clear()
  for (let index = 0; index < MANY; index++) {
    const id = String(800_000 + index)
    const pictureUrl = `/media/scenes/${id}.jpg`
    uploads.set(pictureUrl, photo)
    const createdAt = Date.now() - index * 60_000
    posts.set(id, { ...samples[index % samples.length], id, pictureUrl, createdAt, isPinned: false })
  }
  showFaces(service, photo)
}

async function fillShelf(service, phone, { goods }) {
  const photo = await takePhoto(phone)
  const samples = [...goods]
  goods.length = 0
  for (let index = 0; index < MANY; index++) {
    const picture = `/media/goods/${index}.jpg`
    service.state.uploads.set(picture, photo)
    goods.push({ ...samples[index % samples.length], id: `bench${index}`, pictures: [picture] })
  }
  showFaces(service, photo)
}

/** Measures how smoothly a list scrolls, at its top and in the middle of all rows, and how much memory it uses. */
async function measureList({ browser, slowdown }, { page, devtools }, list) {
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
    return medianTimes(rounds)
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
  return { first, middle, before, after }
}

export async function measureFeed(tools) {
  const phone = await tools.openPhone({ user: '13800000001' })
  const { page } = phone
  await writePosts(tools.service, phone)
  await page.goto('/home')
  await page.getByText('广场', { exact: true }).click()
  await page.getByRole('tab', { name: '社区' }).click()
  await page.getByTestId('post-800000').waitFor()
  const times = await measureList(tools, phone, page.getByTestId('discover'))
  await phone.close()
  return times
}

/** The same for the shop of the phone inside the app. */
export async function measureShelf(tools) {
  const phone = await tools.openPhone({ user: '13800000001' })
  const { page } = phone
  await fillShelf(tools.service, phone, tools.shelfOf(tools.service.state))
  await page.goto('/simMicroStore')
  await page.getByTestId('micro-product-bench0').waitFor()
  const times = await measureList(tools, phone, page.getByTestId('micro-store-shelves'))
  await phone.close()
  return times
}
