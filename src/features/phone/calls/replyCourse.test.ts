import { expect, test } from 'vitest'
import { findCurrent, findHeard, followReplies, isPausing, NO_REPLIES, type ReplyNews } from './replyCourse'

const piece = (id: string, index = 0): ReplyNews => ({ what: 'piece', id, piece: { index, url: `${id}${index}` } })
const failed = (id: string): ReplyNews => ({ what: 'piece', id })
const complete = (id: string): ReplyNews => ({ what: 'complete', id })
const connected: ReplyNews = { what: 'connected' }
const heard: ReplyNews = { what: 'heard' }
const quiet: ReplyNews = { what: 'quiet' }
const cut: ReplyNews = { what: 'cut' }

interface End {
  /** The order that the last event leads to. */
  order?: 'play' | 'giveTurn'
  /** The current reply, and the pieces that can be replayed. */
  current?: string
  again?: string
  isPausing?: boolean
}

test.each<[string, ReplyNews[], End]>([
  ['a piece comes', [piece('a')], { order: 'play', current: 'a' }],
  ['and comes again', [piece('a'), piece('a')], { current: 'a' }],
  ['it is heard, and more may come', [piece('a'), heard], { current: 'a', isPausing: true }],
  ['more comes', [piece('a'), heard, piece('a', 1)], { order: 'play', current: 'a' }],
  ['nothing more comes', [piece('a'), heard, quiet], { order: 'giveTurn', again: 'a0' }],
  ['its end is announced first', [piece('a'), complete('a')], { current: 'a' }],
  ['and then it is heard', [piece('a'), complete('a'), heard], { order: 'giveTurn', again: 'a0' }],
  ['it is heard first', [piece('a'), heard, complete('a')], { order: 'giveTurn', again: 'a0' }],
  ['its end is announced too late', [piece('a'), heard, quiet, complete('a')], { again: 'a0' }],
  ['a piece is late', [piece('a'), heard, quiet, piece('a', 1), heard, quiet], { order: 'giveTurn', again: 'a0 a1' }],

  ['one follows another', [piece('a'), piece('b'), complete('a'), heard], { current: 'b', again: 'a0' }],
  ['the second is heard', [piece('a'), piece('b'), heard, heard, complete('b')], { order: 'giveTurn', again: 'b0' }],
  [
    'the end of the first is late',
    [piece('a'), piece('b'), heard, heard, complete('a')],
    { current: 'b', again: 'a0', isPausing: true },
  ],

  ['no piece could be made', [failed('a'), failed('a'), complete('a')], { order: 'giveTurn' }],
  ['nor is its end announced', [failed('a')], { current: 'a', isPausing: true }],
  [
    'after a reply that was heard',
    [piece('a'), heard, quiet, failed('b'), complete('b')],
    { order: 'giveTurn', again: 'a0' },
  ],
  ['one of which nothing came', [complete('a')], { order: 'giveTurn' }],

  ['cut short', [piece('a'), cut], {}],
  ['and still coming', [piece('a'), cut, piece('a', 1), failed('a'), complete('a')], {}],
  ['another one after that', [piece('a'), cut, piece('b')], { order: 'play', current: 'b' }],
  ['the one before can still be heard again', [piece('a'), heard, quiet, piece('b'), cut], { again: 'a0' }],

  [
    'counted anew after a new connection',
    [piece('a'), heard, quiet, connected, piece('a')],
    { order: 'play', current: 'a', again: 'a0' },
  ],
  ['also where one was cut short', [piece('a'), cut, connected, piece('a')], { order: 'play', current: 'a' }],
  [
    'the rest comes over a new connection',
    [piece('a'), connected, piece('a', 1), heard, heard, complete('a')],
    { order: 'giveTurn', again: 'a1' },
  ],
  ['the rest is lost with the connection', [piece('a'), connected, heard, quiet], { order: 'giveTurn', again: 'a0' }],
])('%s', (_, news, end) => {
  const last = news.reduce(followReplies, NO_REPLIES)
  const { order } = { order: undefined, ...last }
  expect({
    order,
    current: findCurrent(last)?.id,
    again: findHeard(last)
      ?.pieces.map(({ url }) => url)
      .join(' '),
    isPausing: isPausing(last),
  }).toEqual({ order: undefined, current: undefined, again: undefined, isPausing: false, ...end })
})
