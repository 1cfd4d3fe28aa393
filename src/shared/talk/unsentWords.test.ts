import { expect, test } from 'vitest'
import type { OutboxEntry } from '@/shared/outbox'
import { type Delivery, findDue, followOutbox } from './unsentWords'

const entryOf = (id: string, state: OutboxEntry['state'], more: Partial<OutboxEntry> = {}): OutboxEntry => ({
  id,
  order: 1,
  state,
  kind: 'microChat',
  place: 'sim:1',
  key: id,
  text: '好',
  at: 0,
  details: {},
  ...more,
})

test('a message that leaves the outbox without an answer waits to be loaded, and other messages are done', () => {
  const sent: Delivery[] = [
    { entry: entryOf('heard', 'sending'), progress: 'settled' },
    { entry: entryOf('unheard', 'doubtful'), progress: 'delivered' },
    { entry: entryOf('refused', 'refused') },
    { entry: entryOf('kept', 'sending'), progress: 'sent' },
  ]
  const left = followOutbox(sent, [entryOf('kept', 'returned', { isFound: true }), entryOf('new', 'sending')])
  expect(left.map(({ entry, progress, answer }) => [entry.id, progress, answer])).toEqual([
    ['unheard', 'delivered', 'unread'],
    ['kept', 'sent', 'unread'],
    ['new', undefined, undefined],
  ])
})

test.each<
  [OutboxEntry['state'], Partial<Record<'isThere' | 'isLookedUp' | 'isWaiting' | 'isFormer', true>>, string | undefined]
>([
  ['sending', {}, undefined],
  ['refused', {}, 'give back'],
  ['refused', { isThere: true }, undefined],
  // the service may have it
  ['undelivered', {}, undefined],
  ['undelivered', { isLookedUp: true }, 'give back'],
  ['undelivered', { isLookedUp: true, isWaiting: true }, undefined],
  ['returned', { isLookedUp: true }, undefined],
  ['returned', { isLookedUp: true, isThere: true }, 'take out'],
  ['doubtful', { isFormer: true }, undefined],
  ['undelivered', { isFormer: true }, 'give back'],
])(
  'for an entry in state "%s" with %j, the next step is: %s',
  (state, { isThere = false, isLookedUp = false, isWaiting, isFormer }, due) => {
    expect(findDue({ entry: entryOf('1', state), isFormer }, { isThere, isLookedUp, isWaiting })).toBe(due)
  },
)
