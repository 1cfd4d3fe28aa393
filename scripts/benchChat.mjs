import { findPlace } from './benchPhone.mjs'
import { medianTimes, timeFrames, timeProcessor } from './processorTime.mjs'

/** A very long chat: 5,000 messages. */
const LONG_CHAT = '10023'
const PHONES = 3

/** Swipes over the messages, up or down. */
export async function swipe(devtools, from, to) {
  const touch = (type, y) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] })
  await touch('touchStart', from)
  for (let step = 1; step <= 12; step++) await touch('touchMove', from + ((to - from) * step) / 12)
  await touch('touchEnd')
}

/** Makes the same chat in the phone's messenger, and returns the notice that opens it. */
function fillMessenger({ state }, fillLongChat) {
  const chat = { messages: [] }
  fillLongChat(chat)
  const friend = state.phone.befriend('20001', LONG_CHAT)
  friend.messages = chat.messages.map((message, index) => ({
    ...message,
    from: message.from === 'user' ? '20001' : LONG_CHAT,
    createdAt: Date.now() - (chat.messages.length - index) * 60_000,
  }))
  return { type: 'deziv_proactive_message', modelId: LONG_CHAT, agentName: '许栀', content: '还没睡？' }
}

/** The time from the tap to the frame with the first messages. Runs inside the page. */
const untilOpened = (message) =>
  new Promise((done) => {
    let start = 0
    const begin = ({ timeStamp }) => {
      start = timeStamp
      performance.mark('begin', { startTime: start })
    }
    document.addEventListener('click', begin, { capture: true, once: true })
    const observer = new PerformanceObserver((list) => {
      const [{ renderTime }] = list.getEntries()
      observer.disconnect()
      performance.mark('end', { startTime: renderTime })
      done(renderTime - start)
    })
    observer.observe({ type: 'element' })
    const watcher = new MutationObserver(() => {
      // only on a page, because another chat may be rendered invisibly
      const texts = document.querySelectorAll(`[data-location] [data-testid=${message}] p`)
      // makes the browser report when they were first painted
      for (const text of texts) text.setAttribute('elementtiming', 'message')
      if (texts.length > 0) watcher.disconnect()
    })
    watcher.observe(document.body, { childList: true, subtree: true })
  })

/** How far the visible text moves when older messages are added above it, in pixels: the worst of five tries. */
async function measureJump(service, page) {
  const jumps = []
  for (let round = 0; round < 5; round++) {
    // the list stops scrolling before the older messages arrive
    service.faults.add({ path: '/message/getMessageList', times: 1, delay: 600 })
    const jump = await page.getByTestId('chat-messages').evaluate(async (box) => {
      const nextFrame = () => new Promise((done) => requestAnimationFrame(done))
      // it scrolls from its end
      box.scrollTop = 100 + box.clientHeight - box.scrollHeight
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

/** Opens a very long chat from a notice on the home page, the first time and later. */
export async function measureOpenings({ service, browser, openPhone, slowdown, fillLongChat }, isMessenger = false) {
  const message = isMessenger ? 'micro-chat-message' : 'chat-message'
  const notice = isMessenger
    ? fillMessenger(service, fillLongChat)
    : { type: 'chat_message', model_id: LONG_CHAT, sender_name: '许栀', content: '还没睡？' }

  async function openChat({ page, run, tap, slowDown }) {
    // each notice needs a new id, or it is only shown once
    while (service.push('20001', { ...notice, noticeId: String(Date.now()) }) === 0) await page.waitForTimeout(100)
    const banner = page.getByText('还没睡？')
    await banner.waitFor()
    await page.waitForTimeout(600)
    const place = await findPlace(banner)
    await slowDown(slowdown)
    const open = async () => {
      const opening = run(untilOpened, message)
      await tap(place)
      return opening
    }
    const { value, work } = await timeProcessor(browser, page, open, { setsMarks: true })
    await slowDown(1)
    return { time: value, work }
  }

  const [first, later] = [[], []]
  for (let round = 0; round < PHONES; round++) {
    const phone = await openPhone({ user: '13800000001' })
    const { page, close } = phone
    await page.goto('/home')
    await page.waitForTimeout(4000)
    first.push(await openChat(phone))
    await page.waitForTimeout(500)
    await page.goBack()
    await page.waitForTimeout(700)
    later.push(await openChat(phone))
    await close()
  }
  return { first: medianTimes(first), later: medianTimes(later) }
}

/**
 * Measures a very long chat while a reply arrives in fifty pieces a second. Times in milliseconds, the jump in pixels.
 */
export async function measureReading({ service, browser, openPhone, slowdown }) {
  const { page, devtools, slowDown, close } = await openPhone({ user: '13800000001' })
  await page.goto('/home')
  const notice = { type: 'chat_message', model_id: LONG_CHAT, sender_name: '许栀', content: '还没睡？' }
  while (service.push('20001', notice) === 0) await page.waitForTimeout(100)
  await page.getByText('还没睡？').click()
  await page.getByTestId('chat-message').last().waitFor()
  const jump = await measureJump(service, page)
  await page.getByTestId('chat-input').fill('#长文')
  await page.getByTestId('send_btn').click()
  await page.waitForTimeout(2000)
  await slowDown(slowdown)
  const resting = []
  const scrolling = []
  const scroll = async () => {
    for (let round = 0; round < 6; round++) {
      const isBack = round < 4
      await swipe(devtools, isBack ? 180 : 680, isBack ? 680 : 180)
    }
  }
  // the reply takes long enough for three rounds
  for (let round = 0; round < 3; round++) {
    await page.getByTestId('chat-messages').evaluate((box) => box.scrollTo(0, box.scrollHeight))
    resting.push(await timeFrames(browser, page, () => page.waitForTimeout(1000)))
    scrolling.push(await timeFrames(browser, page, scroll))
  }
  await close()
  return { jump, resting: medianTimes(resting), scrolling: medianTimes(scrolling) }
}
