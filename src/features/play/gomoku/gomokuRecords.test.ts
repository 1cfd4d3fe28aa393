/*
 * Checks the pure functions behind the match, the agent's messages, taps on the board and the
 * replay, with plain objects instead of answers from the service. Matches and replays go through
 * the real readers first, so the tests also cover how loosely typed fields are turned into
 * records.
 */
import { expect, test } from 'vitest'
import { cleanAgentLine, findClosingLine } from './agentLines'
import { findCell, gridOf } from './boardGeometry'
import { cellAt, isOlder, readGomokuMatch } from './gomokuMatch'
import { boardAt, findDecisiveStep, readGomokuReplay } from './gomokuReplay'
import { speechLasts } from './speech'

const matchWith = (fields: object) => readGomokuMatch({ id: 'm1', ...fields })

test('reads a match with missing and invalid fields, but throws if the board is not a list', () => {
  const match = matchWith({
    board: ['2', null, 1],
    winLine: [[7, 3], [7], 'row', [7, 4, 1]],
    interactionPending: 'True',
    last_row: 0,
    lastCol: 2,
  })
  // The text '2' becomes a number, null becomes an empty cell, and the short list is filled up to
  // 15 × 15 = 225 cells. Without a stone of their own in the answer, the user has stone 1.
  expect([match.board.length, match.board.slice(0, 4), match.userStone]).toEqual([225, [2, 0, 1, 0], 1])
  // Of the winning line, [7] and 'row' are dropped, while [7, 4, 1] counts with its first two
  // numbers. The last cell is 0 × 15 + 2 = 2, so row 0 must not be taken for a missing one, and
  // both spellings of the field names can be mixed.
  expect([match.winLine, match.isAgentWriting, match.lastCell]).toEqual([[cellAt(7, 3), cellAt(7, 4)], true, 2])
  expect(() => matchWith({ board: {} })).toThrow()
})

test('compares matches by version, then by moves and completed messages, so an undo counts as newer', () => {
  const line = (status: string) => ({ id: 'd1', status })
  const shown = matchWith({ version: 3, moveCount: 6, dialogues: [line('PENDING')] })
  // The third one has the same version and number of moves as the shown match but lacks its
  // pending message, and still counts as older.
  const older = [
    { version: 2, moveCount: 8 },
    { version: 3, moveCount: 5 },
    { version: 3, moveCount: 6 },
  ]
  // An undo leaves fewer moves under a higher version. In the second one only the message has
  // changed, from PENDING to READY.
  const newer = [
    { version: 4, moveCount: 4 },
    { version: 3, moveCount: 6, dialogues: [line('READY')] },
  ]
  expect(older.map((fields) => isOlder(matchWith(fields), shown))).toEqual([true, true, true])
  expect(newer.map((fields) => isOlder(matchWith(fields), shown))).toEqual([false, false])
  // Another match is not older, even without a version or moves, so it can replace the shown one.
  expect(isOlder(readGomokuMatch({ id: 'm2' }), shown)).toBe(false)
})

// Remarks in full-width or ASCII brackets are removed, along with punctuation left at the start.
// An unclosed bracket cuts off the rest of the message, and a stray closing one is dropped.
test.each([
  ['（笑）好棋。(看着你) 不过', '好棋。 不过'],
  ['，，好 （叹气）', '好'],
  ['这局（其实（早就）想说', '这局'],
  ['）别急', '别急'],
])("the agent's message %j is shown as %j", (line, said) => expect(cleanAgentLine(line)).toBe(said))

test("the closing message is the agent's newest complete one that fits the result and has text", () => {
  const line = (id: string, triggerType: string, content: string, status = 'READY') => ({
    id,
    triggerType,
    content,
    status,
    speakerType: 'agent',
  })
  const { dialogues } = matchWith({
    dialogues: [
      line('1', 'user_win', '第一句'),
      line('2', 'USER_WIN', '第二句'),
      line('3', 'USER_WIN', '（沉默）'),
      line('4', 'CHAT', '别的'),
      line('5', 'USER_WIN', '没写完', 'PROCESSING'),
    ],
  })
  // Going back from the newest, 5 is unfinished, 4 has another trigger and 3 is empty once the
  // remark in brackets is removed, which leaves 2.
  expect(findClosingLine({ status: 'USER_WON', dialogues })?.id).toBe('2')
  expect(findClosingLine({ status: 'DRAW', dialogues })).toBeUndefined()
})

// From 45 to 75 characters the time grows by 100 ms per character. The lengths 4 and 200 reach the
// two limits.
test('longer messages are shown for longer, between 5 and 12 seconds', () =>
  expect([4, 45, 75, 200].map((length) => speechLasts('字'.repeat(length)))).toEqual([5000, 7000, 10_000, 12_000]))

test('a tap selects the nearest crossing, or none if it is between crossings or outside of the board', () => {
  const { step, pointOf } = gridOf(400)
  const { x, y } = pointOf(cellAt(7, 3))
  // 0.4 of a step away, this crossing is still the nearest one.
  expect(findCell(x + 0.4 * step, y, 400)).toBe(cellAt(7, 3))
  // in the middle between four crossings
  expect(findCell(x + 0.5 * step, y + 0.5 * step, 400)).toBeUndefined()
  expect(findCell(2, 2, 400)).toBeUndefined()
})

test('a replay opens at the move that decided the match', () => {
  // Stone 1 takes columns 7, 8 and 9 with moves 1, 3 and 5, while stone 2 plays elsewhere in the
  // same row.
  const moves = [7, 0, 8, 1, 9].map((col, index) => ({ moveNumber: index + 1, stone: (index % 2) + 1, row: 7, col }))
  const replay = readGomokuReplay({
    moves: [...moves, { moveNumber: 6, stone: 2, row: 7, col: 15 }],
    winLine: [
      [7, 7],
      [7, 9],
    ],
  })
  // Move 5 is the last one on the winning line. Move 6 is off the board and has no cell, so it
  // can't be chosen.
  expect(findDecisiveStep(replay)).toBe(5)
  // a stone outside of the board must not appear in the next row
  expect(boardAt(replay, 6).filter(Boolean)).toHaveLength(5)
  expect(findDecisiveStep(readGomokuReplay({ moves, winLine: [] }))).toBe(5)
  // If no move lies on the winning line, the last move is taken.
  expect(
    findDecisiveStep(
      readGomokuReplay({
        moves,
        winLine: [
          [1, 1],
          [1, 2],
        ],
      }),
    ),
  ).toBe(5)
})
