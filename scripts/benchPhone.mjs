/** What "4G" stands for: a tenth of a second to the service and back, and ten megabits a second. */
const MOBILE = { offline: false, latency: 100, downloadThroughput: 10e6 / 8, uploadThroughput: 5e6 / 8 }

/** Phones with the built app, slowed down as asked for. `browser` may be another one than the usual. */
export const phoneMaker = ({ service, script, browser: usual }) =>
  async function openPhone({ user, isNew = false, slowdown = 1, mobile = false, browser = usual } = {}) {
    const context = await browser.newContext({
      baseURL: service.url,
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      hasTouch: true,
      isMobile: true,
    })
    const page = await context.newPage()
    page.setDefaultTimeout(20_000)
    const devtools = await context.newCDPSession(page)
    await page.goto('/__stand-in')
    // as if somebody had used the app here yesterday
    const tokens = user ? JSON.stringify(service.signIn(user)) : ''
    if (!isNew) await page.evaluate(`${script}; kit.settleIn(${tokens})`)
    const slowDown = (rate) => devtools.send('Emulation.setCPUThrottlingRate', { rate })
    if (slowdown > 1) await slowDown(slowdown)
    await devtools.send('Network.enable')
    if (mobile) await devtools.send('Network.emulateNetworkConditions', MOBILE)
    return { page, devtools, slowDown, close: () => context.close() }
  }

/**
 * The service behind the app has photos: they cost the page's own thread far less than the stand-in's drawings.
 * Answers the way to give every agent a picture that no phone has seen.
 */
export async function takePhotos(service, browser) {
  const page = await browser.newPage({ baseURL: service.url, viewport: { width: 720, height: 1080 } })
  const agents = [...service.state.agents.values()]
  const photos = []
  for (const agent of agents.slice(0, 6)) {
    await page.goto(agent.pictureUrl)
    photos.push(new Blob([await page.screenshot({ type: 'jpeg', quality: 82 })], { type: 'image/jpeg' }))
  }
  await page.close()
  let round = 0
  return () => {
    round++
    agents.forEach((agent, place) => {
      agent.pictureUrl = `/media/photos/${round}-${agent.id}.jpg`
      service.state.uploads.set(agent.pictureUrl, photos[place % photos.length])
      agent.avatarUrl = agent.pictureUrl
    })
  }
}

/** Whether the page shows what a selector names; a picture must have come. Runs inside the page. */
const FIND = `window.isShown = (selector) => {
  const element = document.querySelector(selector)
  return !!element && (element.tagName !== 'IMG' || (element.complete && element.naturalWidth > 0))
}`

/** The milliseconds from a tap to the frame that shows what a selector names. */
export async function timeTap(page, button, selector) {
  await button.waitFor()
  await page.evaluate(FIND)
  return button.evaluate(
    (element, wanted) =>
      new Promise((done) => {
        const start = performance.now()
        element.click()
        const watch = () =>
          window.isShown(wanted)
            ? requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)))
            : requestAnimationFrame(watch)
        watch()
      }),
    selector,
  )
}

/** Opens an address and answers the milliseconds until the frame that shows what a selector names. */
export async function timeStart(page, address, selector) {
  await page.goto(address, { waitUntil: 'commit' })
  await page.evaluate(FIND)
  const time = await page.waitForFunction((wanted) => window.isShown(wanted) && performance.now(), selector, {
    polling: 'raf',
  })
  return time.jsonValue()
}
