/*
 * Checks the exact texts and anonymity flags that the live room's readers derive from plain
 * numbers and service records.
 */
import { expect, test } from 'vitest'
import { countdownText, elapsedText, formatLiveCount } from './records/figures'
import { winnerNamesText } from './records/luckyBag'
import { readLiveEntry } from './records/room'
import { pageIdOf, readViewer } from './records/viewer'

test('large counts, elapsed times and countdowns are formatted', () => {
  expect([9999, 10_000, 15_000, 123_456].map(formatLiveCount)).toEqual(['9999', '1.0万', '1.5万', '12.3万'])
  expect([3_599_000, 3_600_000].map(elapsedText)).toEqual(['59:59', '1:00:00'])
  // A negative time is clamped to zero, and minutes never carry into hours: 7,200 seconds stay 120
  // minutes.
  expect([-1, 125_000, 7_200_000].map(countdownText)).toEqual(['00:00', '02:05', '120:00'])
})

test('an anonymous viewer is shown without their name, picture and profile page', () => {
  const viewer = readViewer({ user_id: 7, name: '小舟', avatar: '/a.jpg', anonymous: '1' }, 'list')
  expect([viewer.name, viewer.avatarUrl, pageIdOf(viewer)]).toEqual(['匿名观众', '', ''])
  // The text 'null' counts as no name, so the fallback appears.
  expect(readViewer({ sender_name: 'null' }, 'sender').name).toBe('观众')
})

test.each([
  [['A', 'B'], 'A、B '],
  [['A', 'B', 'C', 'D', 'E'], 'A、B、C 等 5 位观众'],
  [['A', '', ''], 'A 等 3 位观众'],
  [['', '', '', ''], '4 位观众'],
])('the winners %j are listed as "%s"', (names, text) => {
  // The empty fallback keeps nameless winners out of the listed names, yet they still count: 'A'
  // and two blanks give one name and a total of 3.
  expect(winnerNamesText(names.map((name) => ({ ...readViewer({ name }, 'list', ''), coins: 1 })))).toBe(text)
})

// The first value that isn't absent decides, so the answer's own false beats the room's true,
// while null is skipped. If none is given, a key such as accept_gifts is enough.
test.each([
  [{ anonymous: false, room: { viewer_anonymous: true } }, false],
  [{ room: { anonymous: null }, me: { anonymous: 'yes' } }, true],
  [{ room: { accept_gifts: true } }, true],
  [{ room: {} }, false],
])('after the answer %j, the viewer stays anonymous: %s', (answer, keepsAnonymous) => {
  expect(readLiveEntry(answer).keepsAnonymous).toBe(keepsAnonymous)
})
