import { swipe } from './benchChat.mjs'
import { timeFrames } from './processorTime.mjs'

const AGENT = '10001'
const CARDS = 30
const SWIPES = 26
/** The user first reads the newest messages. */
const READING_MS = 12_000
const VISITS = 3

/**
 * Measures scrolling through a chat with thirty HTML cards among ninety messages, the first time and later, and how
 * much memory it uses. Times in milliseconds, memory in MB.
 */
export async function measureCards({ service, browser, plainBrowser, openPhone, writeCard, slowdown }) {
  const { messages } = service.state.chatOf('20001', AGENT)
  const writeMessage = (index) => ({
    id: service.state.nextId(),
    from: index % 3 === 2 ? 'user' : 'agent',
    text:
      index % 3 === 1
        ? writeCard(`第 ${index} 幕`, '雨声渐密，灯火在窗上晕开。'.repeat(3 + (index % 5)))
        : `第 ${index} 条：${'今天也聊一会儿吧。'.repeat(1 + (index % 6))}`,
    createdAt: Date.now() - (3 * CARDS - index) * 60_000,
  })
  messages.splice(0, messages.length, ...Array.from({ length: 3 * CARDS }, (_, index) => writeMessage(index)))

  /** Opens the home page, from where the chat is opened and left. */
  async function openHome(inside) {
    const phone = await openPhone({ user: '13800000001', browser: inside })
    const { page, devtools, run } = phone
    await page.goto('/home')
    await page.waitForTimeout(3000)
    return {
      ...phone,
      async openChat() {
        const notice = { type: 'chat_message', model_id: AGENT, sender_name: '沈砚', content: '灯还亮着。' }
        while (service.push('20001', notice) === 0) await page.waitForTimeout(100)
        await page.getByRole('button', { name: '灯还亮着。' }).click()
        await page.getByTestId('chat-html').last().waitFor()
      },
      async scroll() {
        for (const [from, to] of [
          [180, 680],
          [680, 180],
        ])
          for (let count = 0; count < SWIPES; count++) {
            await swipe(devtools, from, to)
            await page.waitForTimeout(400)
          }
      },
      /** Scrolls past all cards and back by script. Only measuring frames needs real touches. */
      pass: () =>
        run(async (steps) => {
          const box = document.querySelector('[data-testid=chat-messages]')
          const rest = () => new Promise((done) => setTimeout(done, 120))
          for (const way of [-1, 1]) {
            for (let step = 0; step < steps; step++, await rest()) box.scrollTop += way * 500
          }
        }, CARDS),
      async leave() {
        await page.goBack()
        await page.waitForURL('**/home')
        await page.waitForTimeout(1500)
      },
    }
  }

  async function measureFrames() {
    const { page, devtools, openChat, scroll, close } = await openHome(browser)
    await openChat()
    await page.waitForTimeout(READING_MS)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
    const first = await timeFrames(browser, page, scroll)
    const later = await timeFrames(browser, page, scroll)
    await close()
    return { first, later }
  }

  async function measureMemory() {
    const { devtools, openChat, pass, leave, close } = await openHome(plainBrowser)
    await devtools.send('Performance.enable')
    const visit = async () => {
      await openChat()
      await pass()
      await leave()
    }
    const read = async () => {
      await devtools.send('HeapProfiler.collectGarbage')
      const { metrics } = await devtools.send('Performance.getMetrics')
      return metrics.find(({ name }) => name === 'JSHeapUsedSize').value / 1e6
    }
    // the first visit loads code and pictures that may stay in memory
    await visit()
    const before = await read()
    for (let count = 0; count < VISITS; count++) await visit()
    const after = await read()
    await close()
    return { before, after }
  }

  return { ...(await measureFrames()), ...(await measureMemory()) }
}
