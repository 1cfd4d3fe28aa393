import { expect, test } from 'vitest'
import { CELL_COUNT, readGomokuMatch } from './gomokuMatch'
import { advance, isOver, isTurn, type News, type ShownBoard } from './shownBoard'

/** A match in which these cells were played one after the other, the user's first. */
const match = (cells: readonly number[], more: object = {}) => {
  const board = Array.from({ length: CELL_COUNT }, (_, cell) => {
    const place = cells.indexOf(cell)
    return place < 0 ? 0 : (place % 2) + 1
  })
  const last = cells.at(-1)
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

const follow = (...news: readonly News[]) => news.reduce<ShownBoard>(advance, {})

type Shown = Pick<ShownBoard, 'hiddenCell' | 'cell' | 'hint'>
test.each<[why: string, news: News[], shown: Shown]>([
  ['a match that was left stands there as it is', [answered([1, 2])], {}],
  ["the agent's answer is hidden while it thinks", [answered([]), answered([1, 2])], { hiddenCell: 2 }],
  ['… also when it says something meanwhile', [answered([]), answered([1, 2]), answered([1, 2])], { hiddenCell: 2 }],
  ['… and no longer', [answered([]), answered([1, 2]), thought], {}],
  ['an undo leaves nobody thinking', [answered([]), answered([1, 2]), answered([])], {}],
  ["a user's last stone is never hidden", [answered([]), answered([1], { status: 'USER_WON' })], {}],
  ['another match knows nothing of the last', [answered([]), chosen(5), answered([7], { id: 'm2' })], {}],

  ['a choice outlives news', [answered([1, 2]), chosen(5), answered([1, 2])], { cell: 5 }],
  ['… unless somebody has played there', [answered([]), chosen(5), answered([1, 5]), thought], {}],
  ['… or the match has ended', [answered([]), chosen(5), answered([], { status: 'USER_RESIGNED' })], {}],
  ['a hint is chosen with it', [answered([]), hinted(3)], { cell: 3, hint: 3 }],
  ['… but not in place of a point of their own', [answered([]), chosen(5), hinted(3)], { cell: 5, hint: 3 }],
  ['… which takes it away when it comes later', [answered([]), hinted(3), chosen(5)], { cell: 5 }],
  ['a hint says nothing of another board', [answered([]), hinted(3), answered([1, 2]), thought], { cell: 3 }],
  ['a choice is taken back, the hint stays', [answered([]), hinted(3), { what: 'cancelled' }], { hint: 3 }],
  ['what was refused leaves neither', [answered([]), hinted(3), { what: 'dropped' }], {}],
])('%s', (_why, news, shown) => {
  const { hiddenCell, cell, hint } = follow(...news)
  expect({ hiddenCell, cell, hint }).toEqual(shown)
})

test("turn and end wait for the agent's stone", () => {
  const won = answered([1, 2], { status: 'AGENT_WON' })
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
