import type { BrowserContext, Request } from 'playwright'
import { wordsIn } from './words'

const SIGN = 'the device '

/** Runs in each page. */
const WATCH_DEVICE = `
  const tell = (what, text) => /w\\d+x\\d+z/.test(text) && console.debug('${SIGN}' + what + text)
  const { setItem, removeItem } = Storage.prototype
  // remembered, because they are encrypted a moment later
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

/**
 * Records what happens to the words of the storm: requests that contain them, the answers, and what the device stores.
 */
export async function followWords(context: BrowserContext, note: (step: string) => void) {
  await context.addInitScript(WATCH_DEVICE)
  context.on('console', (message) => {
    const text = message.text()
    if (!text.startsWith(SIGN)) return
    const [what] = text.split(' = ', 1)
    // the state of an outbox entry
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
    // can't be read any more after leaving the page
    const answer = await request
      .response()
      .then((response) => response?.text())
      .catch(() => '')
    tell(request, `answered ${/"code":\d+/.exec(answer ?? '')?.[0] ?? ''}`)
  })
}

/** All steps that concern these words, with the moves in which they happened. */
export function followSteps(steps: readonly string[], words: string): string[] {
  const moves: string[][] = []
  for (const step of steps) {
    // what belongs to a move is indented
    if (/^\S+ s [^ —]/.test(step)) moves.push([])
    moves.at(-1)?.push(step)
  }
  return moves
    .filter((move) => move.some((step) => step.includes(words)))
    .flatMap((move) => move.filter((step, index) => index === 0 || step.includes(words) || step.includes('—')))
}
