import { type GomokuMatch, isFinished, isUserTurn } from './gomokuMatch'

/** The board as the user sees it. */
export interface ShownBoard {
  readonly match?: GomokuMatch
  /**
   * The cell of the agent's newest stone. The answer to the user's move already contains it, but it stays hidden while
   * the agent seems to think. Everything that follows from it is hidden as well, such as the end of the match.
   */
  readonly hiddenCell?: number
  /** The cell that the user has selected. */
  readonly cell?: number
  /** The cell that a hint suggests. */
  readonly hint?: number
}

export type News = Readonly<
  | { what: 'answered'; match: GomokuMatch }
  | { what: 'chosen' | 'hinted'; cell: number }
  /** The agent's time for thinking is over, the user has cancelled the selection, or a move was refused or undone. */
  | { what: 'thought' | 'cancelled' | 'dropped' }
>

export function advance(board: ShownBoard, news: News): ShownBoard {
  switch (news.what) {
    case 'answered':
      return see(board, news.match)
    case 'chosen':
      return { ...board, cell: news.cell, hint: undefined }
    // select the suggested cell, unless the user has already selected another one
    case 'hinted':
      return { ...board, hint: news.cell, cell: board.cell ?? news.cell }
    case 'thought':
      return { ...board, hiddenCell: undefined }
    case 'cancelled':
      return { ...board, cell: undefined }
    case 'dropped':
      return { ...board, cell: undefined, hint: undefined }
  }
}

function see({ match: before, hiddenCell, cell, hint }: ShownBoard, match: GomokuMatch): ShownBoard {
  if (match.id !== before?.id) return { match }
  const isFree = cell !== undefined && isUserTurn(match) && match.board[cell] === 0
  const shown = { match, cell: isFree ? cell : undefined }
  // there is no new stone, for example because only a message has arrived
  if (match.moveCount === before.moveCount) return { ...shown, hiddenCell, hint }
  // the old hint doesn't fit the new board. After an undo there is no stone to hide
  return { ...shown, hiddenCell: match.moveCount > before.moveCount ? findAgentStone(match) : undefined }
}

const findAgentStone = ({ lastCell, board, userStone }: GomokuMatch): number | undefined =>
  lastCell === undefined || board[lastCell] === userStone ? undefined : lastCell

export const isTurn = ({ match, hiddenCell }: ShownBoard): boolean =>
  match !== undefined && isUserTurn(match) && hiddenCell === undefined

/** Whether the match has ended and its last stone is visible. */
export const isOver = ({ match, hiddenCell }: ShownBoard): boolean =>
  match !== undefined && isFinished(match) && hiddenCell === undefined
