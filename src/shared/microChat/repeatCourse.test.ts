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
  ['does not repeat a message that was sent just now', [said('1', 'doubtful')], undefined],
  ['repeats a message without an answer after a minute, and counts the repeat', [lost], '1, counted'],
  ['does not repeat a message whose request is still running', [lost], undefined, { running: new Set(['1']) }],
  ['does not repeat a message more than three times', [lost], undefined, { repeats: new Map([['1', 3]]) }],
  ['repeats a message at once when the network has returned', [said('1', 'doubtful')], '1', { networkSince: NOW }],
  ['sends a message that was written offline', [waiting('1')], '1'],
  ['sends nothing while the device is offline', [waiting('1')], undefined, { isOffline: true }],
  [
    'does not send a message that was written offline two hours ago',
    [waiting('1', { at: NOW - 120 * MINUTE })],
    undefined,
  ],
  ['does not send a message that the user has deleted', [waiting('1', { isHidden: true })], undefined],
  [
    'does not send a picture, because only its sender has the file',
    [waiting('1', { details: { messageType: 'IMAGE' } })],
    undefined,
  ],
  [
    'does not repeat refused, returned or undelivered messages',
    [said('1', 'refused'), said('2', 'returned'), said('3', 'undelivered')],
    undefined,
  ],
  ['sends the oldest message first', [waiting('2'), waiting('1')], '1'],
  ['waits while an earlier message has no answer yet', [said('1', 'doubtful'), waiting('2')], undefined],
  ['does not wait for an earlier message that was refused', [said('1', 'refused'), waiting('2')], '2'],
  [
    'does not wait for an earlier message that has waited too long',
    [waiting('1', { at: NOW - 65 * MINUTE }), waiting('2')],
    '2',
  ],
  ['waits while a later message is being sent', [waiting('1'), said('2', 'sending')], undefined],
  [
    'does not wait for a later message that has been sending for a minute',
    [waiting('1'), said('2', 'sending', old)],
    '1',
  ],
])('%s', (_what, entries, due, moment) => {
  const next = nextRepeat(entries, { ...quiet, ...moment })
  const isCounted = next && next.repeats.get(next.entry.id) === 1
  expect(next && next.entry.id + (isCounted ? ', counted' : '')).toBe(due)
})

test.each([
  ['a minute ago', [old, old, old]],
  ['just now, after the clock was set back', [{ at: NOW + 180 * MINUTE }, { at: NOW + 180 * MINUTE }, {}]],
])('messages written offline %s are sent in order, one at a time', (_when, [first, second, third]) => {
  let entries = [waiting('3', third), waiting('1', first), waiting('2', second)]
  for (const id of ['1', '2', '3']) {
    const due = nextRepeat(entries, quiet)?.entry
    expect(due?.id).toBe(id)
    const others = entries.filter((entry) => entry.id !== id)
    expect(due && nextRepeat([...others, { ...due, state: 'sending' }], quiet)).toBeUndefined()
    entries = others
  }
})
