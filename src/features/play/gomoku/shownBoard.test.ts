/*
 * Checks how the shown board changes by folding short lists of news over an empty one and
 * comparing what the user would see. The matches are built from lists of played cells, so a longer
 * list than before stands for a new move and a shorter one for an undo. The first answer only
 * opens the match. A stone can be hidden only by a later answer with more moves.
 */
import { expect, test } from 'vitest'
import { CELL_COUNT, readGomokuMatch } from './gomokuMatch'
import { advance, isOver, isTurn, type News, type ShownBoard } from './shownBoard'

/** A match in which these cells were played one after the other, the user's first. */
const match = (cells: readonly number[], more: object = {}) => {
  // The place in the list decides the stone: even places give 1, which is the user's, and odd
  // places give 2. For `[1, 2]`, cell 1 holds 1, cell 2 holds 2, and the rest are 0.
  const board = Array.from({ length: CELL_COUNT }, (_, cell) => {
    const place = cells.indexOf(cell)
    return place < 0 ? 0 : (place % 2) + 1
  })
  // The cell is passed on as the column of row 0, so the cells used here must be small enough to
  // lie in the first row.
  const last = cells.at(-1)
  // After an even number of moves `currentTurn` is 1, the user's. `more` is spread last, so that
  // it can replace the id or the status.
  return readGomokuMatch({
    ...{ id: 'm1', status: 'ACTIVE', userStone: 1, currentTurn: (cells.length % 2) + 1, board },
    ...{ moveCount: cells.length, lastRow: last === undefined ? undefined : 0, lastCol: last },
    ...more,
  })
}
const answered = (...game: Parameters<typeof match>): News => ({ what: 'answered', match: match(...game) })
const chosen = (cell: number): News => ({ what: 'chosen', cell })
const hinted = (cell: number): News => ({ what: 'hinted', cell })
const thought: News = { what: 'thought' }

/**
 * There is no match at the start, so the id of the first answer always differs and its stones are
 * shown at once.
 */
const follow = (...news: readonly News[]) => news.reduce<ShownBoard>(advance, {})

type Shown = Pick<ShownBoard, 'hiddenCell' | 'cell' | 'hint'>
test.each<[why: string, news: News[], shown: Shown]>([
  ['a reopened match shows all stones at once', [answered([1, 2])], {}],
  ["the agent's stone is hidden during its thinking time", [answered([]), answered([1, 2])], { hiddenCell: 2 }],
  [
    "the agent's stone stays hidden when a message arrives meanwhile",
    [answered([]), answered([1, 2]), answered([1, 2])],
    { hiddenCell: 2 },
  ],
  ["the agent's stone is shown after its thinking time", [answered([]), answered([1, 2]), thought], {}],
  ["an undo ends the agent's thinking time", [answered([]), answered([1, 2]), answered([])], {}],
  ["the user's winning stone is not hidden", [answered([]), answered([1], { status: 'USER_WON' })], {}],
  ['a new match removes the selection of the last one', [answered([]), chosen(5), answered([7], { id: 'm2' })], {}],

  ['the selection stays when the match is loaded again', [answered([1, 2]), chosen(5), answered([1, 2])], { cell: 5 }],
  ['the selection is removed when a stone is played there', [answered([]), chosen(5), answered([1, 5]), thought], {}],
  [
    'the selection is removed when the match ends',
    [answered([]), chosen(5), answered([], { status: 'USER_RESIGNED' })],
    {},
  ],
  ['a hint also selects its cell', [answered([]), hinted(3)], { cell: 3, hint: 3 }],
  ["a hint doesn't replace the user's selection", [answered([]), chosen(5), hinted(3)], { cell: 5, hint: 3 }],
  ['selecting another cell removes the hint', [answered([]), hinted(3), chosen(5)], { cell: 5 }],
  [
    'a new move removes the hint, but keeps the selection',
    [answered([]), hinted(3), answered([1, 2]), thought],
    { cell: 3 },
  ],
  ['cancelling the selection keeps the hint', [answered([]), hinted(3), { what: 'cancelled' }], { hint: 3 }],
  ['a refused move removes the selection and the hint', [answered([]), hinted(3), { what: 'dropped' }], {}],
])('%s', (_why, news, shown) => {
  // `toEqual` ignores keys that are undefined, so an expected `{}` means that nothing is hidden,
  // selected or suggested.
  const { hiddenCell, cell, hint } = follow(...news)
  expect({ hiddenCell, cell, hint }).toEqual(shown)
})

test("the user's turn and the end of the match are shown only after the agent's stone", () => {
  const won = answered([1, 2], { status: 'AGENT_WON' })
  // In the first state the match has just been opened, so the turn is known at once. In the next
  // two, the stone on cell 2 is still hidden, and neither the turn nor the end may show. Only
  // `thought` reveals the end.
  const states = [
    [answered([1, 2])],
    [answered([]), answered([1, 2])],
    [answered([]), won],
    [answered([]), won, thought],
  ]
  expect(states.map((news) => [isTurn(follow(...news)), isOver(follow(...news))])).toEqual([
    [true, false],
    [false, false],
    [false, false],
    [false, true],
  ])
})
