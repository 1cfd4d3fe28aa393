/** "4G" in these benchmarks: 100 ms to the service and back, and 10 megabits per second. */
const MOBILE = { offline: false, latency: 100, downloadThroughput: 10e6 / 8, uploadThroughput: 5e6 / 8 }

/**
 * Playwright's own functions run a large script in the page's main thread, which would distort the measurement. `run`
 * and `tap` don't. Look up the position of buttons before you measure.
 */
const bareHands = (devtools) => ({
  /** Runs a function inside the page and returns its result. */
  async run(action, ...inputs) {
    const expression = `(${action})(${inputs.map((input) => JSON.stringify(input)).join()})`
    const { result, exceptionDetails } = await devtools.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  },
  async tap(place) {
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  },
})

/** The centre of a button, for `tap`. */
export async function findPlace(button) {
  const { x, y, width, height } = await button.boundingBox()
  return { x: x + width / 2, y: y + height / 2 }
}

/**
 * Pictures are loaded by the app's service worker, which must be slowed down separately. A worker that is being
 * debugged is never stopped, so once is enough for all following starts.
 */
async function slowWorkers(browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { targetInfos } = await devtools.send('Target.getTargets')
  for (const { targetId } of targetInfos.filter(({ type }) => type === 'service_worker')) {
    const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: false })
    const message = JSON.stringify({ id: 1, method: 'Network.emulateNetworkConditions', params: MOBILE })
    await devtools.send('Target.sendMessageToTarget', { sessionId, message })
  }
}

/**
 * Playwright records all traffic of a page. For this the browser copies and decodes each answer in the page's main
 * thread: with 5,000 messages that took longer than drawing them. Only this internal function of Playwright can stop
 * it.
 */
const stopNoting = (page) => page._connection.toImpl(page).delegate._mainFrameSession._client.send('Network.disable')

/** Opens phones with the built app, slowed down if wanted. */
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
    await stopNoting(page)
    const devtools = await context.newCDPSession(page)
    await page.goto('/__stand-in')
    /**
     * Prepares the device as if the app had been used before. With a short `seconds`, the access token must be renewed,
     * as on the next day.
     */
    const prepareDevice = (seconds) => {
      const tokens = user ? JSON.stringify(service.signIn(user, seconds)) : ''
      return page.evaluate(`${script}; kit.prepareDevice(${tokens})`)
    }
    if (!isNew) await prepareDevice()
    const slowDown = (rate) => devtools.send('Emulation.setCPUThrottlingRate', { rate })
    if (slowdown > 1) await slowDown(slowdown)
    if (mobile) {
      // only here, because it makes the page copy every answer
      await devtools.send('Network.enable')
      await devtools.send('Network.emulateNetworkConditions', MOBILE)
    }
    return {
      page,
      devtools,
      slowDown,
      prepareDevice,
      slowWorkers: () => slowWorkers(browser),
      ...bareHands(devtools),
      close: () => context.close(),
    }
  }

/**
 * Replaces the stand-in's drawings by photos, as the real service has them: drawings take the main thread far more
 * time. The returned function gives every agent a picture that isn't in any cache yet.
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
  const { stories, people, chats } = service.state
  const pictures = [
    ...[...stories.values()].map(({ coverUrl }) => coverUrl),
    ...[...people.values()].map(({ avatarUrl }) => avatarUrl),
    ...chats.flatMap(({ gone }) => gone?.avatarUrl ?? []),
    ...['harbour-festival', 'slow-letters', 'next-year'].map((name) => `/media/banners/${name}.jpg`),
  ]
  pictures.forEach((address, index) => {
    service.state.uploads.set(address, photos[index % photos.length])
  })
  let round = 0
  return () => {
    round++
    agents.forEach((agent, index) => {
      agent.pictureUrl = `/media/photos/${round}-${agent.id}.jpg`
      service.state.uploads.set(agent.pictureUrl, photos[index % photos.length])
      agent.avatarUrl = agent.pictureUrl
    })
  }
}

/**
 * Resolves when a frame has shown the element of a selector. A picture must have loaded, and the element of `cover`
 * must have faded out. Runs inside the page.
 */
const untilShown = (selector, cover) =>
  new Promise((done) => {
    const opacityOf = (element) => (element ? getComputedStyle(element).opacity * opacityOf(element.parentElement) : 1)
    const isCovered = () => {
      const element = cover && document.querySelector(cover)
      return element && opacityOf(element) > 0.02
    }
    const watch = () => {
      const element = document.querySelector(selector)
      const isThere = element && (element.tagName !== 'IMG' || (element.complete && element.naturalWidth > 0))
      if (isThere && !isCovered()) requestAnimationFrame(() => setTimeout(() => done(performance.now())))
      else requestAnimationFrame(watch)
    }
    watch()
  })

/** The milliseconds from a tap to the frame that shows the element of a selector. */
export async function timeTap({ run, tap }, place, selector, cover) {
  await run(() => {
    document.addEventListener('click', ({ timeStamp }) => Object.assign(window, { tappedAt: timeStamp }), {
      capture: true,
      once: true,
    })
  })
  const shown = run(untilShown, selector, cover)
  await tap(place)
  return (await shown) - (await run(() => window.tappedAt))
}

/** Opens an address and returns the milliseconds until the frame that shows the element of a selector. */
export async function timeStart({ page, run }, address, selector) {
  await page.goto(address, { waitUntil: 'commit' })
  return run(untilShown, selector)
}
