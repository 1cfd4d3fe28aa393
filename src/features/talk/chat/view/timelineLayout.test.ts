/*
 * Pins down the rules for the message list and the place of its menu. `timeline` turns signs into
 * messages, newest first, whose ids join sign and index, such as "t0".
 */
import { expect, test } from 'vitest'
import { makeMessage } from '../records/message'
import { placeBubbleMenu } from './bubbleMenuPlace'
import { findLatestReply, followTimeline, holdBackGifts, needsTimeLine, openTimeline } from './timelineLayout'

/** "u" and "a" for user and agent; "A" is a reply that broke off, "t" one being written, "r" a reset one, "g" a gift. */
const timeline = (signs: string) =>
  [...signs].map((sign, place) =>
    makeMessage({
      id: `${sign}${place}`,
      role: 'ug'.includes(sign) ? 'user' : 'ai',
      kind: sign === 'g' ? 'gift' : 'text',
      typing: sign === 't',
      hasReset: sign === 'r',
      incomplete: sign === 'A',
    }),
  )

// In "tuaua" the search skips the reply being written at 0, and the one at 2 counts because a user
// message follows at 3. In "Auaua" the broken-off reply at 0 ends the search, so older replies
// aren't offered.
test.each([
  ['aua', 0],
  ['a', -1],
  ['tuaua', 2],
  ['Auaua', -1],
  ['raua', 1],
  ['', -1],
])('in the timeline "%s" (newest first), the reply that can be reworded is at index %i (-1: none)', (signs, place) => {
  expect(findLatestReply(timeline(signs))).toBe(place)
})

test('the time is shown between messages that are at least five minutes apart', () => {
  const at = (seconds: number) => makeMessage({ id: `${seconds}`, role: 'ai', createdAt: new Date(seconds * 1000) })
  // Part minutes are cut off and the order doesn't matter: 299 seconds make 4 minutes, 300 make 5.
  expect([299, 300, -299, -300].map((seconds) => needsTimeLine(at(seconds), at(0)))).toEqual([false, true, false, true])
  expect(needsTimeLine(at(0), undefined)).toBe(true)
})

test('gifts stay hidden until the messages from their time are loaded', () => {
  const messages = timeline('agugg')
  // The gifts at 3 and 4 are older than the last message, at 2. The one at 1 stays.
  expect(holdBackGifts(messages, true)).toEqual(messages.slice(0, 3))
  expect(holdBackGifts(messages, false)).toBe(messages)
})

test('only new messages slide in, not older pages or a reply that replaces its placeholder', () => {
  const [newest, ...before] = timeline('tuaua')
  const shown = openTimeline(before)
  const asked = followTimeline(shown, [newest as never, ...before])
  expect([...asked.arrivals]).toEqual(['t0'])
  // Does what the rows do after sliding in. The same set is handed on from one timeline to the
  // next.
  asked.arrivals.clear()
  // The reply takes the place of "t0", so the length stays at 5 and nothing counts as new.
  const answered = followTimeline(asked, [makeMessage({ id: 'reply', role: 'ai' }), ...before])
  const older = followTimeline(answered, [...answered.messages, makeMessage({ id: 'old', role: 'user' })])
  expect([older.arrivals.size, ...older.timeLines]).toEqual([0, before.at(-1)?.id])
})

test.each([
  [{ x: 200, y: 400 }, 3, { left: 102, top: 236 }],
  [{ x: 5, y: 60 }, 3, { left: 12, top: 72 }],
  [{ x: 385, y: 100 }, 1, { left: 182, top: 112 }],
])('the message menu opens next to a press at %j', (press, entries, place) => {
  expect(placeBubbleMenu(press, { width: 390, height: 844, top: 44, bottom: 34 }, entries)).toEqual(place)
})

test('the message menu stays inside a low screen', () => {
  const room = { width: 390, height: 300, top: 40, bottom: 0 }
  // The cases above fit a menu 152 high with a gap of 12. Here it would start at 36 above the
  // press or end at 364 below it, so it moves to 300 - 12 - 152 = 136.
  expect(placeBubbleMenu({ x: 200, y: 200 }, room, 3)).toEqual({ left: 102, top: 136 })
})
