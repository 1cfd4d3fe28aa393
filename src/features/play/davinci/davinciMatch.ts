import { pickInt, pickText, pickTextOr, readTruthy } from '@/core/fields'
import { isAbsent, type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'

export interface DavinciTile {
  readonly id: string
  readonly isWhite: boolean
  /** Undefined for the agent's hidden tiles. */
  readonly number: number | undefined
  readonly isRevealed: boolean
  /** Drawn in this turn. A wrong guess will reveal it. */
  readonly isPending: boolean
}

/** One entry of a match's log. */
export interface DavinciAction {
  readonly id: string
  /** Increases with each entry of the log. */
  readonly actionNo: number
  readonly actorType: string
  readonly actionType: string
  readonly tileId: string | undefined
  readonly guessedNumber: number | undefined
  readonly correct: boolean | undefined
  readonly content: string
  /** The service is still writing the content. */
  readonly isPending: boolean
}

export type Hand = readonly DavinciTile[]

/** The service returns the whole match in each answer. */
export interface DavinciMatch {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly status: string
  readonly phase: string
  readonly currentTurn: string
  readonly roundNo: number
  readonly deckCount: number
  /** Sorted by the service, from left to right. */
  readonly userHand: Hand
  readonly agentHand: Hand
  readonly actions: readonly DavinciAction[]
}

const readTile = (tile: JsonObject): DavinciTile => ({
  id: requireId(tile.id),
  isWhite: pickTextOr(tile, ['color']) === 'WHITE',
  number: pickInt(tile, ['number']),
  isRevealed: readTruthy(tile.revealed),
  isPending: readTruthy(tile.pending),
})

const readAction = (action: JsonObject): DavinciAction => ({
  id: requireId(action.id),
  actionNo: pickInt(action, ['actionNo', 'action_no']) ?? 0,
  actorType: pickTextOr(action, ['actorType', 'actor_type']),
  actionType: pickTextOr(action, ['actionType', 'action_type']),
  tileId: pickText(action, ['targetTileId', 'target_tile_id']),
  guessedNumber: pickInt(action, ['guessedNumber', 'guessed_number']),
  correct: isAbsent(action.correct) ? undefined : readTruthy(action.correct),
  content: pickTextOr(action, ['content']),
  isPending: ['PENDING', 'PROCESSING'].includes(pickTextOr(action, ['status'])),
})

export const readDavinciMatch = (match: JsonObject): DavinciMatch => ({
  id: requireId(match.id),
  agentName: pickTextOr(match, ['agentName', 'agent_name'], '智能体'),
  agentAvatarUrl: pickText(match, ['agentAvatarUrl', 'agent_avatar_url']),
  status: pickTextOr(match, ['status'], 'ACTIVE'),
  phase: pickTextOr(match, ['phase'], 'USER_GUESS'),
  currentTurn: pickTextOr(match, ['currentTurn', 'current_turn']),
  roundNo: pickInt(match, ['roundNo', 'round_no']) ?? 1,
  deckCount: pickInt(match, ['remainingDeckCount', 'remaining_deck_count']) ?? 0,
  userHand: readObjectList(match.userHand ?? match.user_hand, readTile),
  agentHand: readObjectList(match.agentHand ?? match.agent_hand, readTile),
  actions: readObjectList(match.actions, readAction),
})

export const isActive = ({ status }: Pick<DavinciMatch, 'status'>): boolean => status === 'ACTIVE'

/** After a correct guess, the user can guess again or stop. */
export const isUserDeciding = (match: DavinciMatch): boolean => isActive(match) && match.phase === 'USER_DECIDE'

export const canUserGuess = (match: DavinciMatch): boolean =>
  isActive(match) && match.currentTurn === 'USER' && ['USER_GUESS', 'USER_DECIDE'].includes(match.phase)

export const hasPendingAction = ({ actions }: DavinciMatch): boolean => actions.some(({ isPending }) => isPending)

export const lastActionNo = ({ actions }: DavinciMatch): number =>
  actions.reduce((last, { actionNo }) => Math.max(last, actionNo), 0)

/** Returns the actions that change the board, in their order. */
export const movesAfter = ({ actions }: DavinciMatch, actionNo: number): readonly DavinciAction[] =>
  actions
    .filter((action) => action.actionNo > actionNo && !['DIALOGUE', 'START'].includes(action.actionType))
    .sort((one, other) => one.actionNo - other.actionNo)

/** Whether this is a complete message of the agent. */
const isLine = ({ actionType, isPending, content }: DavinciAction) =>
  actionType === 'DIALOGUE' && !isPending && content !== ''

export const findLastLine = ({ actions }: DavinciMatch): DavinciAction | undefined => actions.findLast(isLine)

const findEnd = ({ actions }: DavinciMatch): number =>
  actions.reduce((last, { actionType, actionNo }) => (actionType === 'FINISH' ? Math.max(last, actionNo) : last), 0)

/** Returns the agent's last message after the end of the match, or its last message of all if there is no end. */
export function findClosingLine(match: DavinciMatch): string | undefined {
  const end = findEnd(match)
  return match.actions.findLast((action) => isLine(action) && action.actionNo > end)?.content
}

export function isClosingLinePending(match: DavinciMatch): boolean {
  const end = findEnd(match)
  return (
    end > 0 &&
    match.actions.some(
      ({ actionType, actionNo, isPending }) => actionType === 'DIALOGUE' && actionNo > end && isPending,
    )
  )
}
