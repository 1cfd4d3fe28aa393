import { expect, test } from 'vitest'
import { advance, findOrder, type News, type NewsOf, type Sent } from './course'
import type { OutboxEntry, OutboxRules, OutboxState, Verdict } from './entry'

const message: OutboxRules = { judge: () => ({ state: 'doubtful' }), lookUp: async () => 'absent' }
const payment: OutboxRules = { judge: message.judge, endsWithRefusal: true }
const line = new AbortController()

const entryIn = (state: OutboxState): OutboxEntry => {
  const words = { place: '10001', key: '晚安', text: '晚安', at: Date.now(), details: {} }
  return { ...words, kind: 'message', id: 'one', order: 1, state }
}
/** An entry that has been in this state since 0 ms. */
const being = (state: OutboxState, more: Partial<Sent> = {}): Sent => {
  return { entry: entryIn(state), since: 0, landsBy: 8000, ...(state === 'sending' && { line }), ...more }
}
const failed = (state: Verdict['state'], more = {}): News => {
  return { what: 'failed', line, verdict: { state }, lostAt: 0, ...more }
}
const read = (state: OutboxState): News => ({ what: 'read', entry: entryIn(state), isAbandoned: false })
type Question = NewsOf<'asked'>
const found = (finding: Question['finding'], isOpening = false) => ({ what: 'asked', finding, isOpening }) as Question

/** "unsure" means that the service is still asked about it. */
type Outcome = OutboxState | `${OutboxState}, unsure` | 'gone'
interface Circumstances {
  /** Seconds since the state began. */
  readonly after?: number
  readonly isOffline?: boolean
  readonly rules?: OutboxRules
}

const heard = { heardAt: 1000 }
const busy = { heardAt: 599_000 }
const begun = { landsBy: 0 }
const unsure = { isUnsure: true }
const offline = { isOffline: true }
const waited: News = { what: 'waited' }
const taken: News = { what: 'taken' }

test.each<[string, Sent, News, Outcome, Circumstances?]>([
  ['an answer ends it', being('sending'), { what: 'settled' }, 'gone'],
  ['a clear no', being('sending'), failed('refused'), 'refused'],
  ['a lost answer', being('sending'), failed('doubtful'), 'doubtful'],
  ['one that nobody can look up', being('sending'), failed('doubtful'), 'undelivered, unsure', { rules: payment }],
  ['no network', being('sending'), failed('doubtful', { neverLeft: true }), 'undelivered, unsure', offline],
  ['the end of an older try', being('sending'), failed('refused', { line: undefined }), 'sending'],
  ['short silence', being('sending', heard), waited, 'sending', { after: 10 }],
  ['long silence', being('sending', heard), waited, 'doubtful', { after: 11 }],
  ['a sign of life after all', being('doubtful', { line }), { what: 'heard', line }, 'sending'],

  ['the service has answered', being('doubtful'), found('answered'), 'gone'],
  ['it may still be travelling', being('doubtful'), found('absent'), 'doubtful', { after: 7 }],
  ['it never arrived', being('doubtful'), found('absent'), 'undelivered, unsure', { after: 8 }],
  ['a reply that had begun broke off', being('doubtful', begun), found('absent'), 'undelivered, unsure'],
  ['the network went with it', being('doubtful', begun), found(undefined), 'undelivered, unsure', offline],
  ['a tunnel', being('doubtful'), found(undefined), 'doubtful', { after: 7, ...offline }],
  ['a long tunnel', being('doubtful'), found(undefined), 'undelivered, unsure', { after: 8, ...offline }],
  ['a service that is down', being('doubtful'), waited, 'doubtful', { after: 29 }],
  ['one that is down for long', being('doubtful'), waited, 'undelivered, unsure', { after: 30 }],
  ['one that is at work', being('doubtful', heard), waited, 'doubtful', { after: 30 }],
  ['one at work for ever', being('doubtful', busy), waited, 'undelivered, unsure', { after: 600 }],
  ['another place is open', being('doubtful'), found('elsewhere'), 'undelivered'],
  ['a page wants the words too soon', being('doubtful'), taken, 'doubtful'],

  ['the words go back', being('undelivered'), taken, 'returned'],
  ['the words go back after a no', being('refused'), taken, 'returned'],
  ['a no that ends it', being('refused'), taken, 'gone', { rules: payment }],
  ['it had arrived', being('undelivered', unsure), found('answered'), 'gone'],
  ['its place opens while it is being answered', being('undelivered'), found('working', true), 'doubtful'],
  ['its place opens in a tunnel', being('undelivered'), found(undefined, true), 'undelivered, unsure', offline],
  ['it never arrived, once more', being('returned', unsure), found('absent'), 'returned', { after: 8 }],
  ['the words are back, and had arrived', being('returned', unsure), found('answered'), 'returned'],

  ['another tab has taken the words', being('undelivered'), read('returned'), 'returned'],
  ['another tab sends it, or did when the app ended', being('undelivered'), read('sending'), 'doubtful'],
  ['the device is behind', being('sending'), read('refused'), 'sending'],
])('%s', (_, sent, news, outcome, { after = 0, isOffline = false, rules = message } = {}) => {
  const time = after * 1000
  const told = news.what === 'asked' ? { ...news, entry: sent.entry, askedAt: time } : news
  const next = advance(sent, told, { time, isOffline, rules })
  expect(next ? `${next.entry.state}${next.isUnsure ? ', unsure' : ''}` : 'gone').toBe(outcome)
})

test.each<[string, OutboxState | undefined, number]>([
  ['something new', undefined, 6],
  ['what goes out again by itself', 'undelivered', 1],
  ['words that the user had back', 'returned', 6],
  ['words that the service had refused', 'refused', 6],
])('%s: its place in the order', (_, state, order) => {
  const others = [entryIn('returned'), { ...entryIn('undelivered'), order: 5 }, { ...entryIn('sending'), order: 3 }]
  expect(findOrder(state && entryIn(state), others)).toBe(order)
})
