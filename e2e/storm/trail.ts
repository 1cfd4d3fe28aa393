import type { BrowserContext, Request } from 'playwright'
import { wordsIn } from './words'

const SIGN = 'the device '

/** Runs in each page. */
const WATCH_DEVICE = `
  const tell = (what, text) => /w\\d+x\\d+z/.test(text) && console.debug('${SIGN}' + what + text)
  const { setItem, removeItem } = Storage.prototype
  // they lie there sealed a moment later
  const words = new Map()
  Storage.prototype.setItem = function (key, value) {
    tell('keeps ' + key + ' = ', value)
    if (!value.startsWith('~')) words.set(key, value)
    setItem.call(this, key, value)
  }
  Storage.prototype.removeItem = function (key) {
    tell('forgets ' + key + ' = ', words.get(key) ?? '')
    removeItem.call(this, key)
  }`

/** Notes where people's words go: requests that carry them, how these end, and what the device keeps. */
export async function followWords(context: BrowserContext, note: (step: string) => void) {
  await context.addInitScript(WATCH_DEVICE)
  context.on('console', (message) => {
    const text = message.text()
    if (!text.startsWith(SIGN)) return
    const [what] = text.split(' = ', 1)
    // the state of what waits to be sent
    const state = /state\W+(\w+)/.exec(text)?.[1] ?? ''
    note(`    ${what} ${state} ${wordsIn(text).join(' ')}`)
  })
  const tell = (request: Request, what: string) => {
    const words = request.method() === 'GET' ? [] : wordsIn(request.postData() ?? '')
    if (words.length > 0) note(`    ${new URL(request.url()).pathname} ${what}: ${words.join(' ')}`)
  }
  context.on('request', (request) => tell(request, 'sent'))
  context.on('requestfailed', (request) => tell(request, `broken (${request.failure()?.errorText})`))
  context.on('requestfinished', async (request) => {
    if (request.method() === 'GET') return
    // nobody can read it any more when the page is left
    const answer = await request
      .response()
      .then((response) => response?.text())
      .catch(() => '')
    tell(request, `answered ${/"code":\d+/.exec(answer ?? '')?.[0] ?? ''}`)
  })
}
