// Numbers from the production build in Chromium: what the first screen weighs, when it answers a tap, how smooth
// pages come and go, what they leave in memory, and how quick and smooth a very long chat is.
import { execFileSync } from 'node:child_process'
import { measureCards } from './benchCards.mjs'
import { measureChat } from './benchChat.mjs'
import { measureFeed } from './benchFeed.mjs'
import { measureMessages } from './benchMessages.mjs'
import { findBrowser, installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'
import { middleTimes, timeFrames, timeProcessor } from './processorTime.mjs'

const SLOWDOWN = 4
const VISITS = 50
const GOALS = { size: 150, start: 1500, frame: 17, chat: 300, messages: 300 }

installPackages()
installBrowser()
execFileSync('npx', ['vite', 'build', '--logLevel', 'warn'], { stdio: 'inherit' })

const { createServer } = await import('vite')
const { chromium } = await import('playwright')
const vite = await createServer({ appType: 'custom', logLevel: 'error', server: { middlewareMode: true, ws: false } })
const { startService } = await vite.ssrLoadModule('/service/server.ts')
const { bundleSettleIn } = await vite.ssrLoadModule('/e2e/setup.ts')
const { writeSceneCard: writeCard } = await vite.ssrLoadModule('/service/chat/sampleCards.ts')
const [service, script] = [await startService(), await bundleSettleIn()]
const browser = await chromium.launch({ executablePath: findBrowser() })
// machine code that the engine makes as it goes is no leak, but counts as memory
const args = ['--js-flags=--no-opt --no-maglev --no-sparkplug']
const plainBrowser = await chromium.launch({ executablePath: findBrowser(), args })

/** A phone that has run the app before; signed in when it has tokens. */
async function openPhone(tokens, inside = browser) {
  const context = await inside.newContext({
    baseURL: service.url,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await page.goto('/__stand-in')
  await page.evaluate(`${script}; kit.settleIn(${tokens ? JSON.stringify(tokens) : ''})`)
  return { page, devtools: await context.newCDPSession(page), close: () => context.close() }
}

async function measureSize() {
  const { page, devtools, close } = await openPhone()
  let bytes = 0
  await devtools.send('Network.enable')
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength
  })
  await page.goto('/loginPage', { waitUntil: 'networkidle' })
  await close()
  return bytes / 1000
}

/** From the start of the navigation to the first frame after a tap was handled; the middle of five starts. */
async function measureStart() {
  const starts = []
  // the first one only warms up
  for (let round = 0; round < 6; round++) {
    const { page, devtools, close } = await openPhone()
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    await page.addInitScript(() => {
      if (window !== top) return
      performance.mark('begin')
      // taps from the first moment on: the one that a button takes counts
      const tapping = setInterval(() => {
        const button = document.querySelector('#root button:not(:disabled)')
        if (!button) return
        clearInterval(tapping)
        button.addEventListener('pointerdown', () =>
          requestAnimationFrame(() => {
            globalThis.answeredAt = performance.now()
            performance.mark('end')
          }),
        )
        const { x, y, width, height } = button.getBoundingClientRect()
        globalThis.tapAt = { x: x + width / 2, y: y + height / 2 }
      }, 5)
    })
    const waitFor = async (read) => (await page.waitForFunction(read, undefined, { polling: 5 })).jsonValue()
    const start = async () => {
      await page.goto('/loginPage', { waitUntil: 'commit' })
      const { x, y } = await waitFor(() => globalThis.tapAt)
      await page.touchscreen.tap(x, y)
      return waitFor(() => globalThis.answeredAt)
    }
    const { value, work } = await timeProcessor(browser, page, start, { setsMarks: true })
    if (round > 0) starts.push({ time: value, work })
    await close()
  }
  return middleTimes(starts)
}

/** Home with a way to open a page over it and leave that again. */
async function openHome(inside) {
  const phone = await openPhone(service.signIn('13800000001'), inside)
  const { page } = phone
  await page.goto('/home')
  const entry = page.getByRole('button', { name: 'vu' })
  const visitPages = async (times) => {
    for (let index = 0; index < times; index++) {
      await entry.tap()
      await page.waitForURL('**/simPhone**')
      await page.waitForTimeout(400)
      await page.goBack()
      await page.waitForURL('**/home')
      await page.waitForTimeout(400)
    }
  }
  // the first moments and visits load code and pictures that stay by right
  await page.waitForTimeout(4000)
  await visitPages(3)
  return { ...phone, visitPages }
}

async function measureFrames() {
  const { page, visitPages, close } = await openHome(browser)
  const rounds = []
  while (rounds.length < 3) rounds.push(await timeFrames(browser, page, () => visitPages(4)))
  await close()
  return middleTimes(rounds)
}

async function measureMemory() {
  const { devtools, visitPages, close } = await openHome(plainBrowser)
  await devtools.send('Performance.enable')
  const read = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'JSHeapUsedSize').value / 1e6
  }
  const before = await read()
  await visitPages(VISITS)
  const after = await read()
  await close()
  return { before, after }
}

const line = (...cells) => console.info(cells.map((cell, place) => cell.padEnd([46, 18, 24, 0][place])).join(''))
const timeLine = (name, { time, work }, goal) =>
  line(name, `${time.toFixed(1)} ms`, `processor: ${work.toFixed(1)} ms`, `aim: ${goal} ms`)
const memoryLine = (name, { before, after }) =>
  line(name, `${before.toFixed(1)} → ${after.toFixed(1)} MB`, '', `aim: no growth (${(after - before).toFixed(1)} MB)`)

async function showFeed() {
  const feed = await measureFeed({ service, browser, openPhone, slowdown: SLOWDOWN })
  timeLine('95 % of the frames over the newest posts *', feed.first, GOALS.frame)
  timeLine('the same amid 500 posts with pictures *', feed.middle, GOALS.frame)
  memoryLine('memory before and after all of them', feed)
}
if (process.argv.includes('--feed')) {
  await showFeed()
  process.exit(0)
}

const cards = await measureCards({
  service,
  browser,
  plainBrowser,
  openPhone,
  writeCard,
  slowdown: SLOWDOWN,
})
timeLine('95 % of the frames over 30 cards of HTML *', cards.first, GOALS.frame)
timeLine('the same when they were seen before *', cards.later, GOALS.frame)
memoryLine('memory before and after three such visits', cards)
if (process.argv.includes('--cards')) process.exit(0)

const size = await measureSize()
const start = await measureStart()
const frame = await measureFrames()
const memory = await measureMemory()
const chat = await measureChat({ service, browser, openPhone, slowdown: SLOWDOWN })
const messages = await measureMessages({ service, browser, openPhone, slowdown: SLOWDOWN })
// it takes the place of all posts: nothing may come after it
await showFeed()
await Promise.all([browser.close(), plainBrowser.close()])
await service.stop()
await vite.close()

line('first screen, compressed', `${size.toFixed(0)} kB`, '', `aim: ${GOALS.size} kB`)
timeLine('sign-in answers a tap *', start, GOALS.start)
timeLine('95 % of the frames while pages come and go', frame, GOALS.frame)
memoryLine(`memory before and after ${VISITS} pages`, memory)
timeLine('the first chat shows its messages *', chat.first, GOALS.chat)
timeLine('a later one shows them *', chat.opening, GOALS.chat)
line('text moves when older messages arrive', `${chat.jump.toFixed(1)} px`, '', 'aim: 0 px')
timeLine('95 % of the frames while a reply grows *', chat.resting, GOALS.frame)
timeLine('the same while somebody scrolls *', chat.scrolling, GOALS.frame)
timeLine('the tab of 1,000 conversations shows them *', messages.tab, GOALS.messages)
timeLine('95 % of the frames while 50,000 are exported', messages.exporting.frames, GOALS.frame)
line('memory grows meanwhile by', `${messages.exporting.growth.toFixed(1)} MB`, '', 'aim: a few MB')
console.info(`
* with the processor slowed down ${SLOWDOWN} times
The clock also counts what other programs hold up; the processor's time tells how a quiet machine would do.`)
process.exit(0)
