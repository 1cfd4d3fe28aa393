import { type GomokuMatch, isFinished, isUserTurn } from './gomokuMatch'

/** The board as the user sees it. */
export interface ShownBoard {
  readonly match?: GomokuMatch
  /**
   * The answer to a move holds the agent's stone already: it stays hidden while the agent seems to think, and with it all
   * that it means, such as the end of the match.
   */
  readonly hiddenCell?: number
  /** Where the user wants to play. */
  readonly cell?: number
  /** Where the agent would play in the user's place. */
  readonly hint?: number
}

export type News = Readonly<
  | { what: 'answered'; match: GomokuMatch }
  | { what: 'chosen' | 'hinted'; cell: number }
  /** The agent has thought for long enough; the user has taken back their choice; it was refused or undone. */
  | { what: 'thought' | 'cancelled' | 'dropped' }
>

export function advance(board: ShownBoard, news: News): ShownBoard {
  switch (news.what) {
    case 'answered':
      return see(board, news.match)
    case 'chosen':
      return { ...board, cell: news.cell, hint: undefined }
    // one more tap plays there, unless the user has a point of their own in mind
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
  // news without a stone, such as a line that was said
  if (match.moveCount === before.moveCount) return { ...shown, hiddenCell, hint }
  // what the agent would have played before says nothing of the board now; after an undo nobody thinks
  return { ...shown, hiddenCell: match.moveCount > before.moveCount ? findAgentStone(match) : undefined }
}

const findAgentStone = ({ lastCell, board, userStone }: GomokuMatch): number | undefined =>
  lastCell === undefined || board[lastCell] === userStone ? undefined : lastCell

export const isTurn = ({ match, hiddenCell }: ShownBoard): boolean =>
  match !== undefined && isUserTurn(match) && hiddenCell === undefined

/** The match has ended, and its last stone is on the board. */
export const isOver = ({ match, hiddenCell }: ShownBoard): boolean =>
  match !== undefined && isFinished(match) && hiddenCell === undefined
