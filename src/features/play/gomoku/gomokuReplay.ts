/*
 * Reads the record of a finished match and answers questions about it: what the board looked like
 * after a number of moves, which move decided the match and what the agent said at the end. Boards
 * are not stored but built again from the list of moves, which therefore has to be in playing
 * order.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, readObjectList } from '@/core/json'
import {
  BOARD_LINES,
  type Board,
  CELL_COUNT,
  cellAt,
  type GomokuDialogue,
  readDialogues,
  readWinLine,
} from './gomokuMatch'

interface ReplayMove {
  readonly moveNumber: number
  readonly stone: number
  readonly cell: number | undefined
}

export interface GomokuReplay {
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly moves: readonly ReplayMove[]
  readonly winLine: readonly number[]
  readonly dialogues: readonly GomokuDialogue[]
}

function readMove(move: JsonObject): ReplayMove {
  const [row, column] = [pickInt(move, ['row']) ?? 0, pickInt(move, ['col']) ?? 0]
  // Checked before the cell is computed, because row 7, column 15 would give 7 × 15 + 15 = 120,
  // which is row 8, column 0.
  const isOnBoard = [row, column].every((line) => line >= 0 && line < BOARD_LINES)
  return {
    moveNumber: pickInt(move, ['moveNumber', 'move_number']) ?? 0,
    stone: pickInt(move, ['stone']) ?? 0,
    cell: isOnBoard ? cellAt(row, column) : undefined,
  }
}

export const readGomokuReplay = (replay: JsonObject): GomokuReplay => ({
  agentName: pickTextOr(replay, ['agentName', 'agent_name'], '智能体'),
  agentAvatarUrl: pickText(replay, ['agentAvatarUrl', 'agent_avatar_url']),
  moves: readObjectList(replay.moves, readMove),
  winLine: readWinLine(replay.winLine ?? replay.win_line),
  dialogues: readDialogues(replay.dialogues),
})

/** Returns the board after this number of moves. */
export function boardAt({ moves }: GomokuReplay, step: number): Board {
  const board = Array<number>(CELL_COUNT).fill(0)
  for (const { moveNumber, cell, stone } of moves) {
    // Stops at the first later move, so this relies on ascending move numbers. Step 0 gives an
    // empty board if the numbers start at 1.
    if (moveNumber > step) break
    if (cell !== undefined) board[cell] = stone
  }
  return board
}

/** Returns the number of the move that has completed the winning line, or else of the last move. */
export function findDecisiveStep({ moves, winLine }: GomokuReplay): number {
  const last = moves.at(-1)
  // A match without moves gives 0, the empty board.
  if (!last || winLine.length === 0) return moves.length
  // A line is complete once its last stone is placed, so the search goes backwards.
  const decisive = moves.findLast(({ cell }) => cell !== undefined && winLine.includes(cell))
  return (decisive ?? last).moveNumber
}

const CLOSING = ['USER_WIN', 'AGENT_WIN', 'DRAW', 'USER_RESIGN']

/** Returns what the agent has said about the end of the match. */
export const findFinalComment = ({ dialogues }: GomokuReplay): string | undefined =>
  dialogues.findLast(
    ({ isAgents, trigger, content, status }) =>
      isAgents && CLOSING.includes(trigger) && content !== '' && !['PENDING', 'PROCESSING', 'FAILED'].includes(status),
  )?.content
