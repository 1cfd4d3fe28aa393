/*
 * Measures how long a very long chat takes to open and how evenly its frames come on a processor
 * slowed down four times. Six openings from a notice are timed inside the page. After the last one
 * a single frame recorder keeps running, and reading its list between the phases separates
 * scrolling, streaming and both together. The results are only printed, so slow figures alone fail
 * nothing.
 */
import type { CDPSession, Page } from 'playwright'
import { openApp, test } from './kit'

/** Years long: 5,000 messages of every length. */
const LONG_CHAT = '10023'

/**
 * Takes the value at the rounded-down position of a sorted copy: for 200 values and a share of
 * 0.95 that is index 190. The cap keeps a share of 1 inside the list, and an empty list gives 0.
 */
const percentile = (values: number[], share: number) =>
  [...values].sort((a, b) => a - b)[Math.min(values.length - 1, Math.floor(values.length * share))] ?? 0

/**
 * Moves one finger in 12 equal steps, about 42 pixels each from 180 to 680. The touch end carries
 * no points, because no finger is left on the screen.
 */
async function swipe(cdp: CDPSession, from: number, to: number) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    cdp.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] })
  await touch('touchStart', from)
  for (let step = 1; step <= 12; step++) await touch('touchMove', from + ((to - from) * step) / 12)
  await touch('touchEnd')
}

/** From the tap to the frame that shows the first messages. */
const timeOpening = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((done) => {
        let start = 0
        const begin = () => {
          start = performance.now()
        }
        // Capturing on the document runs before the handlers of the elements inside it, so their
        // work is part of the measured time.
        document.addEventListener('click', begin, { capture: true, once: true })
        const watcher = new MutationObserver(() => {
          if (!document.querySelector('[data-testid=chat-message]')) return
          watcher.disconnect()
          // A frame callback runs before its frame is painted. The timeout inside it puts the end
          // of the measurement after that work.
          requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)))
        })
        watcher.observe(document.body, { childList: true, subtree: true })
      }),
  )

/** Writes down how long each frame takes until it is asked for the list. */
const watchFrames = (page: Page) =>
  page.evaluate(() => {
    const lengths: number[] = []
    let last = performance.now()
    const step = (now: number) => {
      lengths.push(now - last)
      last = now
      requestAnimationFrame(step)
    }
    requestAnimationFrame(step)
    // Shares the very array that the loop keeps filling, so readers must empty it in place and not
    // replace it.
    Object.assign(window, { frameLengths: lengths })
  })

/**
 * Emptying the list starts a new phase. The first length is dropped, because it began before the
 * phase or, at the very start, not at a frame.
 */
const readFrames = (page: Page): Promise<number[]> =>
  page.evaluate(() => (window as unknown as { frameLengths: number[] }).frameLengths.splice(0).slice(1))

test('a long chat on a slow phone', { timeout: 120_000 }, async ({ page, service }) => {
  await openApp({ page, service }, { location: '/home' })
  await page.waitForURL('**/home')
  const cdp = await page.context().newCDPSession(page)
  const notice = { type: 'chat_message', model_id: LONG_CHAT, sender_name: '许栀', content: '还没睡？' }
  const openings: number[] = []
  for (let round = 0; round < 6; round++) {
    // A push that reaches nobody returns 0 and is repeated until the page is connected.
    while (service.push('20001', notice) === 0) await page.waitForTimeout(100)
    const banner = page.getByText('还没睡？')
    await banner.waitFor()
    await page.waitForTimeout(600)
    await cdp.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    // Not awaited yet: the promise only resolves after the tap, but its listener must be in place
    // before it.
    const opening = timeOpening(page)
    await banner.click()
    openings.push(await opening)
    await page.waitForTimeout(500)
    // The last round stays in the chat with the slow processor, which the frame measurements below
    // need.
    if (round === 5) break
    await cdp.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    await page.goBack()
    await page.waitForTimeout(700)
  }
  const [first, ...later] = openings
  console.info(`open: ${first?.toFixed()} ms the first time, then ${later.map((time) => time.toFixed()).join(', ')} ms`)

  await watchFrames(page)
  for (let round = 0; round < 12; round++) await swipe(cdp, 180, 680)
  const scrolling = await readFrames(page)

  await page.getByTestId('chat-input').fill('#长文')
  await page.getByTestId('send_btn').click()
  await page.waitForTimeout(1000)
  // Throws away the frames from sending the message and the second after it.
  await readFrames(page)
  await page.waitForTimeout(4000)
  const streaming = await readFrames(page)
  // Two swipes down and two up in turn, so that the list stays in the same region while the reply
  // grows.
  for (let round = 0; round < 16; round++) await swipe(cdp, round % 4 < 2 ? 180 : 680, round % 4 < 2 ? 680 : 180)
  const both = await readFrames(page)

  for (const [name, frames] of Object.entries({ scrolling, streaming, 'streaming and scrolling': both })) {
    const inTime = frames.filter((length) => length <= 17.5).length / frames.length
    const [usual, slow] = [0.95, 0.99].map((share) => percentile(frames, share).toFixed(1))
    console.info(
      `${name}: ${(inTime * 100).toFixed()} % of ${frames.length} frames in time, 95 % within ${usual} ms, 99 % within ${slow} ms`,
    )
  }
})
