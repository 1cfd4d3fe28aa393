/** Years long: 5,000 messages of every length. */
const LONG_CHAT = '10023'
const OPENINGS = 6

/** Draws a finger over the messages, up or down. */
async function swipe(devtools, from, to) {
  const touch = (type, y) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] })
  await touch('touchStart', from)
  for (let step = 1; step <= 12; step++) await touch('touchMove', from + ((to - from) * step) / 12)
  await touch('touchEnd')
}

/** From the tap to the frame that shows the first messages. */
const timeOpening = (page) =>
  page.evaluate(
    () =>
      new Promise((done) => {
        let start = 0
        const begin = () => {
          start = performance.now()
        }
        document.addEventListener('click', begin, { capture: true, once: true })
        const watcher = new MutationObserver(() => {
          if (!document.querySelector('[data-testid=chat-message]')) return
          watcher.disconnect()
          requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)))
        })
        watcher.observe(document.body, { childList: true, subtree: true })
      }),
  )

/** How far, in pixels, the text that somebody reads moves when older messages come in above it: the worst of five. */
async function measureJump(service, page) {
  const jumps = []
  for (let round = 0; round < 5; round++) {
    // the list comes to rest before the older messages arrive
    service.faults.add({ path: '/message/getMessageList', times: 1, delay: 600 })
    const jump = await page.getByTestId('chat-messages').evaluate(async (box) => {
      const nextFrame = () => new Promise((done) => requestAnimationFrame(done))
      box.scrollTop = 100
      for (const end = performance.now() + 400; performance.now() < end; ) await nextFrame()
      const { top: edge } = box.getBoundingClientRect()
      const rows = [...box.querySelectorAll('[data-testid=chat-message]')]
      const row = rows.find((each) => each.getBoundingClientRect().top > edge + 50)
      const place = () => row.getBoundingClientRect().top
      const [before, height] = [place(), box.scrollHeight]
      let most = 0
      let arrivedAt
      while (!arrivedAt || performance.now() < arrivedAt + 500) {
        await nextFrame()
        if (box.scrollHeight > height + 500) arrivedAt ??= performance.now()
        most = Math.max(most, row.isConnected ? Math.abs(place() - before) : Number.POSITIVE_INFINITY)
      }
      return most
    })
    jumps.push(jump)
  }
  return Math.max(...jumps)
}

/**
 * Opens a very long chat some times over, and reads back in it while a reply streams in at fifty pieces a second.
 * Milliseconds: of the middle opening, and of 95 % of the frames. Pixels: of the jump.
 */
export async function measureChat(service, { page, devtools }, slowdown) {
  await page.goto('/home')
  const notice = { type: 'chat_message', model_id: LONG_CHAT, sender_name: '许栀', content: '还没睡？' }
  const openings = []
  while (openings.length < OPENINGS) {
    while (service.push('20001', notice) === 0) await page.waitForTimeout(100)
    const banner = page.getByText('还没睡？')
    await banner.waitFor()
    await page.waitForTimeout(600)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
    const opening = timeOpening(page)
    await banner.click()
    openings.push(await opening)
    await page.waitForTimeout(500)
    if (openings.length === OPENINGS) break
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    await page.goBack()
    await page.waitForTimeout(700)
  }

  const jump = await measureJump(service, page)
  await page.getByTestId('chat-input').fill('#长文')
  await page.getByTestId('send_btn').click()
  await page.waitForTimeout(1000)
  await page.evaluate(() => {
    const frames = []
    globalThis.frames = frames
    let last = performance.now()
    const count = (now) => {
      frames.push(now - last)
      last = now
      requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
  })
  for (let round = 0; round < 24; round++) {
    const isBack = round % 6 < 4
    await swipe(devtools, isBack ? 180 : 680, isBack ? 680 : 180)
  }
  const frames = (await page.evaluate(() => globalThis.frames.splice(0))).sort((a, b) => a - b)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const [first, ...later] = openings
  return {
    first,
    jump,
    opening: later.sort((a, b) => a - b)[Math.floor(later.length / 2)],
    frame: frames[Math.floor(frames.length * 0.95)],
  }
}
