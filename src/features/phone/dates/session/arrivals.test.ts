import { expect, test } from 'vitest'
import type { OutboxEntry, OutboxState } from '@/shared/outbox/entry'
import type { DateEvent } from '../records/session'
import { findArrived } from './arrivals'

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

test.each<[string, boolean, place: string, key: string, last: string, state?: OutboxState]>([
  ['a line that stands there', true, 'd line', '等我', 'one'],
  ['the same line from before it was sent', false, 'd line', '等我', 'two'],
  ['another line', false, 'd line', '走吧', 'one'],
  ['a purchase, after anything new', true, 'd purchase', 'TEA', 'two'],
  ['a purchase, when nothing has happened since', false, 'd purchase', 'TEA', 'three'],
  ['what was sent after a moment that nobody knows', false, 'd purchase', 'TEA', 'gone'],
  ['what belongs to another date', false, 'dd line', '等我', 'one'],
  ['what is still on its way', false, 'd line', '等我', 'one', 'sending'],
  ['what was refused', false, 'd line', '等我', 'one', 'refused'],
])('%s has arrived: %s', (_, hasArrived, place, key, last, state = 'doubtful') => {
  const date = { events: [event('one'), event('two', '等我'), event('three')] }
  expect(findArrived([entry(place, key, last, state)], 'd', date)).toHaveLength(hasArrived ? 1 : 0)
})
