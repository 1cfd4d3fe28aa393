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
  ['an answer removes the entry', being('sending'), { what: 'settled' }, 'gone'],
  ['a refusal marks the entry as refused', being('sending'), failed('refused'), 'refused'],
  ['a lost answer makes the entry doubtful', being('sending'), failed('doubtful'), 'doubtful'],
  [
    'a lost answer that cannot be looked up makes the entry undelivered',
    being('sending'),
    failed('doubtful'),
    'undelivered, unsure',
    { rules: payment },
  ],
  [
    'an entry that never left the device is undelivered',
    being('sending'),
    failed('doubtful', { neverLeft: true }),
    'undelivered, unsure',
    offline,
  ],
  ['the failure of an older try changes nothing', being('sending'), failed('refused', { line: undefined }), 'sending'],
  ['a short silence changes nothing', being('sending', heard), waited, 'sending', { after: 10 }],
  ['a long silence makes the entry doubtful', being('sending', heard), waited, 'doubtful', { after: 11 }],
  [
    'a late sign of the service makes a doubtful entry "sending" again',
    being('doubtful', { line }),
    { what: 'heard', line },
    'sending',
  ],

  ['a doubtful entry that the service has answered is removed', being('doubtful'), found('answered'), 'gone'],
  ['a doubtful entry may still arrive for some seconds', being('doubtful'), found('absent'), 'doubtful', { after: 7 }],
  [
    'a doubtful entry that never arrived is undelivered',
    being('doubtful'),
    found('absent'),
    'undelivered, unsure',
    { after: 8 },
  ],
  [
    'a doubtful entry is undelivered if its reply broke off',
    being('doubtful', begun),
    found('absent'),
    'undelivered, unsure',
  ],
  [
    'a doubtful entry is undelivered if its reply broke off with the network',
    being('doubtful', begun),
    found(undefined),
    'undelivered, unsure',
    offline,
  ],
  [
    'a doubtful entry stays doubtful while the network is gone for a short time',
    being('doubtful'),
    found(undefined),
    'doubtful',
    { after: 7, ...offline },
  ],
  [
    'a doubtful entry is undelivered if the network is gone for long',
    being('doubtful'),
    found(undefined),
    'undelivered, unsure',
    { after: 8, ...offline },
  ],
  [
    'a doubtful entry stays doubtful while the service is down for a short time',
    being('doubtful'),
    waited,
    'doubtful',
    { after: 29 },
  ],
  [
    'a doubtful entry is undelivered if the service is down for long',
    being('doubtful'),
    waited,
    'undelivered, unsure',
    { after: 30 },
  ],
  [
    'a doubtful entry stays doubtful while the service works on it',
    being('doubtful', heard),
    waited,
    'doubtful',
    { after: 30 },
  ],
  [
    'a doubtful entry is undelivered after the service has worked on it for ten minutes',
    being('doubtful', busy),
    waited,
    'undelivered, unsure',
    { after: 600 },
  ],
  [
    'a doubtful entry is undelivered if the service only knows about another place',
    being('doubtful'),
    found('elsewhere'),
    'undelivered',
  ],
  ['the text of a doubtful entry cannot be taken back', being('doubtful'), taken, 'doubtful'],

  ['an undelivered entry is returned when a page takes back its text', being('undelivered'), taken, 'returned'],
  ['a refused entry is returned when a page takes back its text', being('refused'), taken, 'returned'],
  ['a refused payment is removed when a page takes it back', being('refused'), taken, 'gone', { rules: payment }],
  [
    'an undelivered entry is removed if it had arrived after all',
    being('undelivered', unsure),
    found('answered'),
    'gone',
  ],
  [
    'an undelivered entry is doubtful again if the service is answering it when its page opens',
    being('undelivered'),
    found('working', true),
    'doubtful',
  ],
  [
    'an undelivered entry stays undelivered if its page opens without a network',
    being('undelivered'),
    found(undefined, true),
    'undelivered, unsure',
    offline,
  ],
  [
    'a returned entry that never arrived stays returned',
    being('returned', unsure),
    found('absent'),
    'returned',
    { after: 8 },
  ],
  ['a returned entry that had arrived stays returned', being('returned', unsure), found('answered'), 'returned'],

  [
    'an undelivered entry is returned if another tab has taken back its text',
    being('undelivered'),
    read('returned'),
    'returned',
  ],
  ['an undelivered entry is doubtful if another tab was sending it', being('undelivered'), read('sending'), 'doubtful'],
  [
    'an older state from the device does not change an entry that is being sent',
    being('sending'),
    read('refused'),
    'sending',
  ],
])('%s', (_, sent, news, outcome, { after = 0, isOffline = false, rules = message } = {}) => {
  const time = after * 1000
  const told = news.what === 'asked' ? { ...news, entry: sent.entry, askedAt: time } : news
  const next = advance(sent, told, { time, isOffline, rules })
  expect(next ? `${next.entry.state}${next.isUnsure ? ', unsure' : ''}` : 'gone').toBe(outcome)
})

test.each<[string, OutboxState | undefined, number]>([
  ['a new entry', undefined, 6],
  ['an entry that is repeated automatically', 'undelivered', 1],
  ['a text that was returned to the user', 'returned', 6],
  ['a text that the service had refused', 'refused', 6],
])('finds the position in the order for %s', (_, state, order) => {
  const others = [entryIn('returned'), { ...entryIn('undelivered'), order: 5 }, { ...entryIn('sending'), order: 3 }]
  expect(findOrder(state && entryIn(state), others)).toBe(order)
})
