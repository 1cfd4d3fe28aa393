import { medianTimes, timeFrames, timeProcessor } from './processorTime.mjs'

const CONVERSATIONS = 1000
const EXPORTED = 50_000
const OLD_CHAT = '10990'

/** Makes chats with a thousand agents, and a very long one with an agent that was taken down. */
function fillChats({ state }) {
  const known = [...state.agents.values()]
  const hour = 3_600_000
  for (let index = 0; index < CONVERSATIONS; index++) {
    const agent = known[index % known.length]
    const id = String(70_000 + index)
    state.agents.set(id, { ...agent, id, name: `${agent.name}${index}` })
    const message = { id: `b${index}`, from: 'agent', text: agent.greeting, createdAt: Date.now() - index * hour }
    state.chats.push({ userId: '20001', agentId: id, unread: index % 3, messages: [message] })
  }
  const old = state.chats.find(({ agentId }) => agentId === OLD_CHAT)
  const lines = old.messages.map(({ text }) => text)
  old.messages = Array.from({ length: EXPORTED }, (_, index) => ({
    id: `e${index}`,
    from: index % 2 === 0 ? 'user' : 'agent',
    text: `<p>${lines[index % lines.length]}</p>`,
    createdAt: Date.now() - (EXPORTED - index) * 60_000,
  }))
}

/**
 * The time from the tap on "消息" to the frame with the first rows, when all pages are loaded and the list was left in
 * its middle.
 */
async function measureTab(browser, { page, devtools }, slowdown) {
  await page.goto('/home')
  const tab = page.getByRole('button', { name: '消息', exact: true })
  await tab.tap()
  const list = page.getByTestId('conversations')
  await page
    .getByTestId(/^chat_/)
    .first()
    .waitFor()
  const isLoaded = () =>
    list.evaluate((box, rows) => {
      box.scrollTop = box.scrollHeight
      return box.scrollHeight > rows * 72
    }, CONVERSATIONS)
  while (!(await isLoaded())) await page.waitForTimeout(50)
  await list.evaluate((box) => {
    box.scrollTop = 30_000
  })
  await page.waitForTimeout(500)

  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  const openings = []
  for (let round = 0; round < 6; round++) {
    await page.getByRole('button', { name: '首页', exact: true }).tap()
    await page.waitForTimeout(1500)
    const open = () =>
      tab.evaluate(
        (button) =>
          new Promise((done) => {
            const start = performance.now()
            performance.mark('begin')
            button.click()
            const look = () => {
              // hidden tabs keep their rows, so check that the row is visible
              const row = document.querySelector('[data-testid=conversations] [data-testid^=chat_]')
              if (!row?.checkVisibility()) return requestAnimationFrame(look)
              // after the frame that paints them
              requestAnimationFrame(() =>
                setTimeout(() => {
                  performance.mark('end')
                  done(performance.now() - start)
                }),
              )
            }
            look()
          }),
      )
    const { value, work } = await timeProcessor(browser, page, open, { setsMarks: true })
    // the first round is a warm-up
    if (round > 0) openings.push({ time: value, work })
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  return medianTimes(openings)
}

/** Frames and the largest growth of memory while a very long chat is exported. */
async function measureExport(browser, { page, devtools }) {
  const readHeap = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
  }
  await page.goto('/chatExport')
  const button = page.getByTestId(`chat-export-button-ORDINARY-${OLD_CHAT}`)
  await button.waitFor()
  const before = await readHeap()
  const done = page.getByTestId('chat-export-save')
  const run = async () => {
    await button.tap()
    await done.waitFor({ timeout: 120_000 })
    await page.goBack()
    await done.waitFor({ state: 'detached' })
  }
  const frames = await timeFrames(browser, page, run)
  await button.tap()
  let most = before
  while (!(await done.isVisible())) {
    most = Math.max(most, await readHeap())
    await page.waitForTimeout(500)
  }
  return { frames, growth: most - before }
}

export async function measureMessages({ service, browser, openPhone, slowdown }) {
  fillChats(service)
  const phone = await openPhone({ user: '13800000001' })
  const tab = await measureTab(browser, phone, slowdown)
  const exporting = await measureExport(browser, phone)
  await phone.close()
  return { tab, exporting }
}
