/*
 * Checks the turn-taking between user and agent as a pure state machine, without sound or timers.
 * Each case is a list of news that is folded through `followReplies`, starting from `NO_REPLIES`,
 * so the order of the news is what is being tested. Only the outcome after the last event is
 * compared: its order, the current reply, what can be replayed and whether more pieces are
 * awaited.
 */
import { expect, test } from 'vitest'
import { findCurrent, findHeard, followReplies, isPausing, NO_REPLIES, type ReplyNews } from './replyCourse'

/**
 * The URL is made of id and index, so `piece('a', 1)` shows up as 'a1' in `again`. Two calls with
 * the same id and index stand for a piece that arrives twice.
 */
const piece = (id: string, index = 0): ReplyNews => ({ what: 'piece', id, piece: { index, url: `${id}${index}` } })
/**
 * Without a `piece`, nothing is added to `unheard`, but the reply counts as coming until
 * 'complete', 'quiet' or 'cut'.
 */
const failed = (id: string): ReplyNews => ({ what: 'piece', id })
const complete = (id: string): ReplyNews => ({ what: 'complete', id })
/**
 * Empties the ids of known replies and the list of cut ones. A piece of 'a' that comes afterwards
 * therefore starts a separate reply, which is why one case ends with 'a1' and not 'a0 a1'.
 */
const connected: ReplyNews = { what: 'connected' }
/**
 * Names no reply: it counts for the oldest one that still has unheard pieces. After `piece('a'),
 * piece('b')`, the first `heard` belongs to 'a' and the second to 'b'.
 */
const heard: ReplyNews = { what: 'heard' }
const quiet: ReplyNews = { what: 'quiet' }
/**
 * Forgets unfinished replies and keeps only the last one that was heard to its end.
 */
const cut: ReplyNews = { what: 'cut' }

/**
 * What a case leaves out is expected to be absent, or false for `isPausing`, so `{}` means no
 * order, no current reply and nothing to replay.
 */
interface End {
  /** The order that the last event leads to. */
  order?: 'play' | 'giveTurn'
  /** The current reply, and the pieces that can be replayed. */
  current?: string
  /**
   * URLs joined by blanks in the order of arrival, such as 'a0 a1'.
   */
  again?: string
  isPausing?: boolean
}

test.each<[string, ReplyNews[], End]>([
  ['plays the first piece of a reply', [piece('a')], { order: 'play', current: 'a' }],
  ['plays a piece only once that arrives twice', [piece('a'), piece('a')], { current: 'a' }],
  ['waits for more pieces when the first one was played', [piece('a'), heard], { current: 'a', isPausing: true }],
  ['plays the next piece of the reply', [piece('a'), heard, piece('a', 1)], { order: 'play', current: 'a' }],
  ["starts the user's turn when no more pieces come", [piece('a'), heard, quiet], { order: 'giveTurn', again: 'a0' }],
  ['goes on playing when the service announces the end of the reply', [piece('a'), complete('a')], { current: 'a' }],
  [
    "starts the user's turn when a reply was played whose end had been announced",
    [piece('a'), complete('a'), heard],
    { order: 'giveTurn', again: 'a0' },
  ],
  [
    "starts the user's turn when the end is announced after the reply was played",
    [piece('a'), heard, complete('a')],
    { order: 'giveTurn', again: 'a0' },
  ],
  [
    "ignores an end that is announced after the user's turn has started",
    [piece('a'), heard, quiet, complete('a')],
    { again: 'a0' },
  ],
  [
    "plays a late piece, after which the user's turn starts again",
    [piece('a'), heard, quiet, piece('a', 1), heard, quiet],
    { order: 'giveTurn', again: 'a0 a1' },
  ],

  [
    'goes on to the second reply when the first one was played',
    [piece('a'), piece('b'), complete('a'), heard],
    { current: 'b', again: 'a0' },
  ],
  [
    "starts the user's turn when both replies were played",
    [piece('a'), piece('b'), heard, heard, complete('b')],
    { order: 'giveTurn', again: 'b0' },
  ],
  [
    'waits for more of the second reply when only the end of the first one is announced',
    [piece('a'), piece('b'), heard, heard, complete('a')],
    { current: 'b', again: 'a0', isPausing: true },
  ],

  [
    "starts the user's turn at the end of a reply whose sound has failed",
    [failed('a'), failed('a'), complete('a')],
    { order: 'giveTurn' },
  ],
  ['waits for the end of a reply whose sound has failed', [failed('a')], { current: 'a', isPausing: true }],
  [
    'lets the user replay the previous reply after one whose sound has failed',
    [piece('a'), heard, quiet, failed('b'), complete('b')],
    { order: 'giveTurn', again: 'a0' },
  ],
  ["starts the user's turn at the end of a reply without any piece", [complete('a')], { order: 'giveTurn' }],

  ['does not replay a reply that was cut off', [piece('a'), cut], {}],
  ['ignores late pieces of a reply that was cut off', [piece('a'), cut, piece('a', 1), failed('a'), complete('a')], {}],
  ['plays the next reply after one that was cut off', [piece('a'), cut, piece('b')], { order: 'play', current: 'b' }],
  [
    'lets the user replay the previous reply after one that was cut off',
    [piece('a'), heard, quiet, piece('b'), cut],
    { again: 'a0' },
  ],

  [
    'plays a new reply after reconnecting, even if it has the id of an older one',
    [piece('a'), heard, quiet, connected, piece('a')],
    { order: 'play', current: 'a', again: 'a0' },
  ],
  [
    'plays a new reply after reconnecting, even if it has the id of one that was cut off',
    [piece('a'), cut, connected, piece('a')],
    { order: 'play', current: 'a' },
  ],
  [
    'plays the rest of a reply that arrives after reconnecting',
    [piece('a'), connected, piece('a', 1), heard, heard, complete('a')],
    { order: 'giveTurn', again: 'a1' },
  ],
  [
    "starts the user's turn when the rest of a reply was lost with the connection",
    [piece('a'), connected, heard, quiet],
    { order: 'giveTurn', again: 'a0' },
  ],
])('a call %s', (_, news, end) => {
  // `followReplies` doesn't copy the `order` of the state it is given, so an order from an earlier
  // event can't leak into the result.
  const last = news.reduce(followReplies, NO_REPLIES)
  // A step without an order lacks the property, so undefined is put in first and the spread
  // replaces it if there is one.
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
