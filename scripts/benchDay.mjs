import { swipe } from './benchChat.mjs'
import { findPlace, takePhotos, timeStart, timeTap } from './benchPhone.mjs'
import { median, medianTimes, timeFrames, timeProcessor } from './processorTime.mjs'

const USER = '13800000001'
const HERO = '[data-testid^=home-hero-] img'
const ROUNDS = 3
const VISITS = 3

/** What people do on a day, on a slow phone with "4G". Times are in milliseconds, sizes in kB, memory in MB. */
export async function measureDay({ service, browser, plainBrowser, openPhone, slowdown }) {
  // no check-in dialog: it would cover what is measured
  service.faults.add({ path: '/user/getDayGet', refuse: { code: 500 } })
  const renewPhotos = await takePhotos(service, browser)
  renewPhotos()
  const slow = { slowdown, mobile: true }

  /** Opens the home page and waits until everything has loaded. */
  async function openHome(options) {
    const phone = await openPhone({ user: USER, ...options })
    await phone.page.goto('/home')
    await phone.page.locator(HERO).first().waitFor()
    await phone.page.waitForTimeout(3500)
    return phone
  }
  const button = (page, name) => page.getByRole('button', { name, exact: true })

  /** The first visit: consent, launch animation, sign-in page. */
  async function visitFirst() {
    const phone = await openPhone({ isNew: true, ...slow })
    const { page, devtools, run, close } = phone
    let bytes = 0
    devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
      bytes += encodedDataLength
    })
    const consent = await timeStart(phone, '/', '[data-testid=privacy-consent-agree]')
    await page.getByTestId('privacy-consent-agree').click()
    // from the last visible frame of the animation to the first frame with the page
    const black = await run(
      () =>
        new Promise((done) => {
          const opacityOf = (element) =>
            element ? getComputedStyle(element).opacity * opacityOf(element.parentElement) : 1
          let seenAt
          const watch = () => {
            const now = performance.now()
            const scene = document.querySelector('[data-testid=launch-screen] > *')
            if (scene && opacityOf(scene) > 0.05) seenAt = now
            const isOpen = document.querySelector('[data-location="/loginPage"] input')
            if (isOpen && seenAt) setTimeout(() => done(seenAt === now ? 0 : performance.now() - seenAt))
            else requestAnimationFrame(watch)
          }
          requestAnimationFrame(watch)
        }),
    )
    await page.waitForLoadState('networkidle')
    await close()
    return { consent, black, size: bytes / 1000 }
  }

  /** The time from the last tap on the sign-in page to the home page with its picture. */
  async function signIn() {
    renewPhotos()
    const phone = await openPhone(slow)
    const { page, close } = phone
    await page.goto('/loginPage')
    for (const name of ['adult-confirmation-checkbox', 'legal-consent-checkbox', 'mode-switch'])
      await page.getByTestId(`login-${name}`).click()
    await page.getByTestId('login-account-input').fill(USER)
    await page.getByTestId('login-password-input').fill(service.state.people.get('20001').password)
    const submit = await findPlace(page.getByTestId('login-submit'))
    await page.waitForTimeout(2500)
    const time = await timeTap(phone, submit, HERO, '[data-location="/loginPage"]')
    await close()
    return time
  }

  async function skipGuide() {
    renewPhotos()
    const phone = await openPhone({ user: USER, ...slow })
    const { page, close } = phone
    await page.goto('/guide')
    const skip = await findPlace(button(page, '跳过'))
    // the user reads the first page
    await page.waitForTimeout(2500)
    const time = await timeTap(phone, skip, HERO, '[data-testid=onboarding-screen]')
    await close()
    return time
  }

  /** The daily start: signed in, with all code in the cache, but new agents. */
  async function startDaily() {
    const phone = await openPhone({ user: USER, ...slow })
    const { page, prepareDevice, slowWorkers, close } = phone
    await page.goto('/')
    await page.locator(HERO).first().waitFor()
    await page.waitForTimeout(3500)
    await slowWorkers()
    const times = []
    for (let round = 0; round < ROUNDS; round++) {
      await page.goto('/__stand-in')
      // yesterday's session
      await prepareDevice(60)
      renewPhotos()
      times.push(await timeStart(phone, '/', HERO))
      await page.waitForTimeout(800)
    }
    await close()
    return median(times)
  }

  /** The size of the fonts that the home page loads, at first and after eight more cards, in kB. */
  async function weighFonts() {
    const { page, devtools, close } = await openPhone({ user: USER })
    const fonts = new Set()
    let bytes = 0
    await devtools.send('Network.enable')
    devtools.on('Network.responseReceived', ({ requestId, type }) => type === 'Font' && fonts.add(requestId))
    devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
      if (fonts.has(requestId)) bytes += encodedDataLength
    })
    await page.goto('/home')
    await page.locator(HERO).first().waitFor()
    await page.waitForTimeout(2000)
    const first = bytes / 1000
    for (let card = 0; card < 8; card++) {
      await swipe(devtools, 680, 180)
      await page.waitForTimeout(400)
    }
    await page.waitForTimeout(500)
    await close()
    return { first, later: bytes / 1000 }
  }

  /** Frames while the user opens the tabs and the search: the first time, with loading their code, and later. */
  async function lookAround() {
    const phone = await openHome()
    const { page, devtools, slowDown, close } = phone
    const rest = () => page.waitForTimeout(550)
    const places = {}
    for (const name of ['首页', '广场', '消息', '我的', '搜索']) places[name] = await findPlace(button(page, name))
    const tap = (name) => async () => {
      await phone.tap(places[name])
      await rest()
    }
    const openSearch = tap('搜索')
    const leave = async () => {
      await page.goBack()
      await rest()
    }
    const frames = async (run, before = async () => {}) => {
      const all = []
      for (let round = 0; round < ROUNDS; round++) {
        await before()
        all.push(await timeFrames(browser, page, run))
      }
      return medianTimes(all)
    }
    await slowDown(slowdown)
    // every tab has to be rendered for the first time once a day
    const firstTime = {}
    for (const name of ['广场', '消息', '我的'])
      firstTime[name] = await timeFrames(browser, page, async () => {
        await tap(name)()
        await rest()
      })
    await tap('首页')()
    await openSearch()
    await leave()
    const square = await frames(tap('广场'), tap('首页'))
    const home = await frames(tap('首页'), tap('广场'))
    const messages = await frames(tap('消息'), tap('首页'))
    const profile = await frames(tap('我的'), tap('首页'))
    await tap('首页')()
    const search = await frames(openSearch, async () => {
      if (page.url().includes('search')) await leave()
    })
    await leave()
    const swipes = await frames(async () => {
      for (let card = 0; card < 4; card++) {
        await swipe(devtools, 680, 180)
        await page.waitForTimeout(500)
      }
    })
    await close()
    return { firstTime, square, home, messages, profile, search, swipes }
  }

  /** How long the page's main thread works per second while a long Markdown reply arrives. */
  async function growReply() {
    // another user, because other measurements run at the same time and would get a notice for each reply
    const { people } = service.state
    people.set('29001', { ...people.get('20001'), id: '29001' })
    const { page, slowDown, close } = await openHome({ user: '29001' })
    await button(page, /开始聊天/)
      .first()
      .click()
    await page.getByTestId('chat-input').waitFor()
    await page.waitForTimeout(1500)
    const work = []
    for (const thousands of [1, 15]) {
      // waits for the end of the previous reply
      if (work.length > 0) await page.waitForTimeout(4500)
      await page.getByTestId('chat-input').fill(`#排版 ${thousands}`)
      await page.getByTestId('send_btn').click()
      await page.waitForTimeout(2500)
      await slowDown(slowdown)
      const second = await timeProcessor(browser, page, () => page.waitForTimeout(2000))
      work.push(second.work / 2)
      await slowDown(1)
    }
    await close()
    return work
  }

  /** The memory before and after fifteen pages, in MB. */
  async function visitPages() {
    const { page, devtools, close } = await openHome({ browser: plainBrowser })
    const read = async () => {
      await devtools.send('HeapProfiler.collectGarbage')
      return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
    }
    const visitAll = async () => {
      for (const name of ['搜索', /的资料$/, /^评论/, /开始聊天/, '创作中心']) {
        await page
          .getByRole('button', { name, exact: typeof name === 'string' })
          .first()
          .click()
        await page.waitForURL((url) => !url.pathname.startsWith('/home'))
        await page.waitForTimeout(450)
        await page.goBack()
        await page.waitForURL('**/home')
        await page.waitForTimeout(350)
      }
    }
    await visitAll()
    const before = await read()
    for (let round = 0; round < VISITS; round++) await visitAll()
    const after = await read()
    await close()
    return { before, after }
  }

  /** Frames while the heaviest screen of each feature opens. */
  async function openScreens(locations) {
    const { page, run, slowDown, close } = await openHome()
    const BETWEEN = '/blockedUsers'
    // each of them twice, because the first time also loads code and pictures
    const path = locations.flatMap((location) => [location, BETWEEN, location, BETWEEN])
    // As after a reload with many open pages: going back opens each of them again, without starting the app again.
    await run((addresses) => {
      const layers = addresses.map((location, index) => ({ key: `bench-${index}`, location, isPage: true }))
      for (const [index, { location }] of layers.entries())
        history.pushState({ layers: layers.slice(0, index + 1) }, '', location)
    }, path)
    await page.reload()
    await page.waitForTimeout(3500)
    const isOpen = (address) => document.querySelector(`[data-location="${address}"]`) !== null
    const open = async (location, rest = 700) => {
      await run(() => history.back())
      await page.waitForTimeout(rest)
      if (!(await run(isOpen, location))) throw new Error(`${location} did not open`)
    }
    const screens = {}
    for (const location of locations.toReversed()) {
      await open(location)
      await open(BETWEEN, 500)
      await slowDown(slowdown)
      screens[location] = await timeFrames(browser, page, () => open(location))
      await slowDown(1)
      if (location !== locations[0]) await open(BETWEEN, 500)
    }
    await close()
    return screens
  }

  return { visitFirst, signIn, skipGuide, startDaily, weighFonts, lookAround, growReply, visitPages, openScreens }
}
