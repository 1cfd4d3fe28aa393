import { UnclearAnswerError } from '@/core/api'
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { isAbsent, type JsonObject, readBool, readInt, readObjectList, readText } from '@/core/json'
import { requireId } from '@/core/requireId'

export const BOARD_LINES = 15
export const CELL_COUNT = BOARD_LINES ** 2
export const cellAt = (row: number, column: number): number => row * BOARD_LINES + column

/** 0 is an empty cell, 1 a black stone, anything else a white one. */
export type Board = readonly number[]

export interface GomokuDialogue {
  readonly id: string
  readonly isAgents: boolean
  /** What made the agent speak, such as "USER_WIN". */
  readonly trigger: string
  readonly content: string
  /** "PENDING" and "PROCESSING" while it is being written, then "READY" or "FAILED". */
  readonly status: string
}

/** The service returns the whole match in each answer. */
export interface GomokuMatch {
  readonly id: string
  readonly agentId: string
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly userName: string
  readonly userAvatarUrl: string | undefined
  readonly status: string
  /** 1 is black and moves first. */
  readonly userStone: number
  readonly currentTurn: number
  readonly board: Board
  readonly moveCount: number
  /** The cell of the newest stone. */
  readonly lastCell: number | undefined
  readonly playStyle: string
  /** A newer state has a higher version. */
  readonly version: number
  readonly undoCount: number
  readonly hintCount: number
  /** How long the agent's newest stone stays hidden, as if the agent were thinking. In milliseconds. */
  readonly thinkMillis: number
  readonly winLine: readonly number[]
  /** The agent is writing a message. */
  readonly isAgentWriting: boolean
  readonly dialogues: readonly GomokuDialogue[]
}

const FINISHED = ['USER_WON', 'AGENT_WON', 'DRAW', 'USER_RESIGNED', 'DECLINED']

export const isFinished = ({ status }: Pick<GomokuMatch, 'status'>): boolean => FINISHED.includes(status)

/** Whether the match is being played or waits for the agent's answer to the invitation. */
export const isOpen = ({ status }: { readonly status: string }): boolean => status === 'INVITED' || status === 'ACTIVE'

export const isUserTurn = ({ status, currentTurn, userStone }: GomokuMatch): boolean =>
  status === 'ACTIVE' && currentTurn === userStone

/**
 * A missing list counts as empty. Anything else that isn't a list is an error, because the match can't be shown then.
 */
function listUnder(match: JsonObject, key: string): readonly unknown[] {
  const value = match[key]
  if (isAbsent(value)) return []
  if (!Array.isArray(value)) throw new UnclearAnswerError('棋局数据异常，请稍后重试')
  return value
}

/** The service writes cells as pairs of row and column. */
export const readWinLine = (value: unknown): readonly number[] =>
  Array.isArray(value)
    ? value.flatMap((cell) =>
        Array.isArray(cell) && cell.length > 1 ? cellAt(readInt(cell[0]), readInt(cell[1])) : [],
      )
    : []

export const readDialogues = (lines: unknown): readonly GomokuDialogue[] =>
  readObjectList(lines, (line) => ({
    id: requireId(line.id),
    isAgents: pickTextOr(line, ['speakerType', 'speaker_type']).toUpperCase() === 'AGENT',
    trigger: pickTextOr(line, ['triggerType', 'trigger_type']).toUpperCase(),
    content: readText(line.content),
    status: readText(line.status),
  }))

export function readGomokuMatch(match: JsonObject): GomokuMatch {
  const int = (keys: string[], fallback = 0) => pickInt(match, keys) ?? fallback
  const cells = listUnder(match, 'board')
  const [lastRow, lastColumn] = [pickInt(match, ['lastRow', 'last_row']), pickInt(match, ['lastCol', 'last_col'])]
  return {
    id: requireId(match.id),
    agentId: pickTextOr(match, ['modelId', 'model_id']),
    agentName: pickTextOr(match, ['agentName', 'agent_name'], '智能体'),
    agentAvatarUrl: pickText(match, ['agentAvatarUrl', 'agent_avatar_url']),
    userName: pickTextOr(match, ['userName', 'user_name'], '我'),
    userAvatarUrl: pickText(match, ['userAvatarUrl', 'user_avatar_url']),
    status: readText(match.status),
    userStone: int(['userStone', 'user_stone'], 1),
    currentTurn: int(['currentTurn', 'current_turn']),
    board: Array.from({ length: CELL_COUNT }, (_, cell) => readInt(cells[cell])),
    moveCount: int(['moveCount', 'move_count']),
    lastCell: lastRow === undefined || lastColumn === undefined ? undefined : cellAt(lastRow, lastColumn),
    playStyle: pickTextOr(match, ['playStyle', 'play_style'], 'BALANCED'),
    version: int(['version']),
    undoCount: int(['undoCount', 'undo_count']),
    hintCount: int(['hintCount', 'hint_count']),
    thinkMillis: int(['thinkMillis', 'think_millis']),
    winLine: readWinLine(match.winLine ?? match.win_line),
    isAgentWriting: readBool(match.interactionPending ?? match.interaction_pending, 'strict'),
    dialogues: readDialogues(listUnder(match, 'dialogues')),
  }
}

const PROGRESS: Readonly<Record<string, number>> = { READY: 3, FAILED: 3, PROCESSING: 2, PENDING: 1 }

/** Measures how much of the messages has been written, because they change without a new version. */
const countProgress = ({ dialogues }: GomokuMatch): number =>
  dialogues.reduce((sum, { status }) => sum + 10 + (PROGRESS[status] ?? 0), 0)

/** The version is compared first, because an undo has a newer version but fewer stones. */
export function isOlder(answer: GomokuMatch, shown: GomokuMatch): boolean {
  if (answer.id !== shown.id) return false
  const ways = [
    answer.version - shown.version,
    answer.moveCount - shown.moveCount,
    countProgress(answer) - countProgress(shown),
  ]
  return (ways.find((way) => way !== 0) ?? 0) < 0
}
