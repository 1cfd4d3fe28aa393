import { findPlace, timeTap } from './benchPhone.mjs'
import { median, medianTimes, timeFrames } from './processorTime.mjs'

const ROUNDS = 3
const DOCK = '[data-location="/simPhone"] nav img'

/**
 * Measures the simulated phone: how long its desktop takes to open, and the frames while an icon is carried over a
 * photo and the frosted dock. Times in milliseconds.
 */
export async function measureDesktop({ browser, openPhone, slowdown }) {
  const phone = await openPhone({ user: '13800000001' })
  const { page, devtools, run, slowDown, close } = phone
  await run(keepPhoto)
  await page.goto('/home')
  const way = page.getByRole('button', { name: 'vu', exact: true })
  await way.waitFor()
  // waits until everything has loaded
  await page.waitForTimeout(3500)
  const place = await findPlace(way)
  const leave = async () => {
    await page.getByRole('button', { name: '退出' }).click()
    await page.waitForTimeout(800)
  }
  await way.click()
  await page.locator(DOCK).first().waitFor()
  await page.waitForTimeout(1000)

  await slowDown(slowdown)
  const openings = []
  for (let round = 0; round < ROUNDS; round++) {
    await leave()
    openings.push(await timeTap(phone, place, DOCK))
    await page.waitForTimeout(800)
  }
  const icon = await findPlace(page.locator('[data-location="/simPhone"] li').first())
  const carrying = []
  for (let round = 0; round < ROUNDS; round++)
    carrying.push(await timeFrames(browser, page, () => carry(devtools, page, icon)))
  await close()
  return { opening: median(openings), carrying: medianTimes(carrying) }
}

/** Sets a photo as the desktop's wallpaper. Runs inside the page. */
async function keepPhoto() {
  const canvas = new OffscreenCanvas(1080, 1920)
  const context = canvas.getContext('2d')
  for (let y = 0; y < 1920; y += 40)
    for (let x = 0; x < 1080; x += 40) {
      context.fillStyle = `hsl(${(x * y) % 360} 60% ${30 + ((x + y) % 40)}%)`
      context.fillRect(x, y, 40, 40)
    }
  const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
  await new Promise((done, fail) => {
    const opening = indexedDB.open('simulated_phone')
    opening.onupgradeneeded = () => opening.result.createObjectStore('wallpapers')
    opening.onerror = fail
    opening.onsuccess = () => {
      const change = opening.result.transaction('wallpapers', 'readwrite')
      change.objectStore('wallpapers').put(photo, 'wallpaper_1.jpg')
      change.oncomplete = done
    }
  })
  localStorage.setItem('simulated_phone.wallpaper.preset', '"custom"')
  localStorage.setItem('simulated_phone.wallpaper.custom_path', '"wallpaper_1.jpg"')
}

/** A long press, then a circle over the other icons and the dock, back to the start. */
async function carry(devtools, page, { x, y }) {
  const touch = (type, point) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints: point ? [point] : [] })
  await touch('touchStart', { x, y })
  await page.waitForTimeout(600)
  const steps = 90
  for (let step = 1; step <= steps; step++) {
    const angle = (step / steps) * 2 * Math.PI
    await touch('touchMove', { x: x + 140 * (1 - Math.cos(angle)), y: y + 250 * (1 - Math.cos(angle)) })
    await page.waitForTimeout(12)
  }
  await touch('touchEnd')
  await page.waitForTimeout(400)
}
