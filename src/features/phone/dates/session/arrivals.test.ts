/*
 * Checks when findArrived treats an outbox entry as having reached the service. Each row builds
 * one entry and compares it with the same three events, of which only the second has user text.
 * The rows cover lines, purchases, other dates and the states that are skipped.
 */
import { expect, test } from 'vitest'
import type { OutboxEntry, OutboxState } from '@/shared/outbox/entry'
import type { DateEvent } from '../records/session'
import { findArrived } from './arrivals'

/**
 * findArrived looks only at the id and the user's text, so the other fields are fixed.
 */
const event = (id: string, userContent = ''): DateEvent => ({
  id,
  type: 'MOMENT',
  userContent,
  dialogue: '',
  actionText: '',
  sceneText: '',
  choices: [],
  status: 'READY',
})
const entry = (place: string, key: string, last: string, state: OutboxState): OutboxEntry => ({
  kind: 'date',
  id: '1',
  text: '',
  order: 1,
  at: 0,
  place,
  key,
  details: { last },
  state,
})

// Rows without a state use 'doubtful', the case that findArrived is for. For a last event 'one',
// the events 'two' and 'three' are searched and '等我' is found; for 'two', only 'three' is left and
// nothing matches. 'gone' isn't in the list, so no events count as new. Place 'dd line' fails
// because the prefix is 'd' with a space.
test.each<[string, boolean, place: string, key: string, last: string, state?: OutboxState]>([
  ['a message that is among the events of the date', true, 'd line', '等我', 'one'],
  ['a message with the same text as an earlier one', false, 'd line', '等我', 'two'],
  ['a message that is not among the events of the date', false, 'd line', '走吧', 'one'],
  ['a purchase after which something has happened', true, 'd purchase', 'TEA', 'two'],
  ['a purchase after which nothing has happened', false, 'd purchase', 'TEA', 'three'],
  ['a purchase that was sent after an unknown event', false, 'd purchase', 'TEA', 'gone'],
  ['a message of another date', false, 'dd line', '等我', 'one'],
  ['a message that is still being sent', false, 'd line', '等我', 'one', 'sending'],
  ['a message that was refused', false, 'd line', '等我', 'one', 'refused'],
])('%s counts as arrived: %s', (_, hasArrived, place, key, last, state = 'doubtful') => {
  const date = { events: [event('one'), event('two', '等我'), event('three')] }
  expect(findArrived([entry(place, key, last, state)], 'd', date)).toHaveLength(hasArrived ? 1 : 0)
})
