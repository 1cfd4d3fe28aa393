import { expect, test } from 'vitest'
import type { OutboxEntry } from '@/shared/outbox'
import { nextRepeat, type RepeatMoment } from './repeatCourse'

const NOW = 10_000_000
const MINUTE = 60_000

/** The ids are in the order of the messages. By default, a message was sent a second ago. */
const said = (id: string, state: OutboxEntry['state'], more: Partial<OutboxEntry> = {}): OutboxEntry => ({
  id,
  order: Number(id),
  state,
  kind: 'microChat',
  place: 'sim:1',
  key: id,
  text: id,
  at: NOW - 1000,
  ...more,
  details: { messageType: 'TEXT', ...more.details },
})
const waiting = (id: string, more?: Partial<OutboxEntry>) => said(id, 'undelivered', { isOffline: true, ...more })
const old = { at: NOW - MINUTE }
const lost = said('1', 'doubtful', old)
const quiet: RepeatMoment = { now: NOW, isOffline: false, networkSince: 0, repeats: new Map(), running: new Set() }

test.each<[what: string, entries: OutboxEntry[], due: string | undefined, moment?: Partial<RepeatMoment>]>([
  ['its author still waits for the answer', [said('1', 'doubtful')], undefined],
  ['nobody waits any more', [lost], '1, counted'],
  ['its request still runs', [lost], undefined, { running: new Set(['1']) }],
  ['three repeats brought nothing', [lost], undefined, { repeats: new Map([['1', 3]]) }],
  ['the connection broke with the network', [said('1', 'doubtful')], '1', { networkSince: NOW }],
  ['it was said without a network', [waiting('1')], '1'],
  ['there still is none', [waiting('1')], undefined, { isOffline: true }],
  ['that was two hours ago', [waiting('1', { at: NOW - 120 * MINUTE })], undefined],
  ['the user has deleted it', [waiting('1', { isHidden: true })], undefined],
  ['only its sender has the picture', [waiting('1', { details: { messageType: 'IMAGE' } })], undefined],
  [
    'the service had it, or said no',
    [said('1', 'refused'), said('2', 'returned'), said('3', 'undelivered')],
    undefined,
  ],
  ['the one that was said first goes first', [waiting('2'), waiting('1')], '1'],
  ['an earlier one is still awaited', [said('1', 'doubtful'), waiting('2')], undefined],
  ['an earlier one was refused', [said('1', 'refused'), waiting('2')], '2'],
  ['an earlier one has waited for too long', [waiting('1', { at: NOW - 65 * MINUTE }), waiting('2')], '2'],
  ['a later one is on its way', [waiting('1'), said('2', 'sending')], undefined],
  ['a later one has been on its way for long', [waiting('1'), said('2', 'sending', old)], '1'],
])('%s', (_what, entries, due, moment) => {
  const next = nextRepeat(entries, { ...quiet, ...moment })
  const isCounted = next && next.repeats.get(next.entry.id) === 1
  expect(next && next.entry.id + (isCounted ? ', counted' : '')).toBe(due)
})

test.each([
  ['a minute ago', [old, old, old]],
  ['just now, after the clock was set back', [{ at: NOW + 180 * MINUTE }, { at: NOW + 180 * MINUTE }, {}]],
])('what was said without a network %s goes out in its order, one after the other', (_when, [first, second, third]) => {
  let entries = [waiting('3', third), waiting('1', first), waiting('2', second)]
  for (const id of ['1', '2', '3']) {
    const due = nextRepeat(entries, quiet)?.entry
    expect(due?.id).toBe(id)
    const others = entries.filter((entry) => entry.id !== id)
    expect(due && nextRepeat([...others, { ...due, state: 'sending' }], quiet)).toBeUndefined()
    entries = others
  }
})
