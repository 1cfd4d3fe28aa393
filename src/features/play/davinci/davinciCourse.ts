import { type DavinciMatch, isActive, lastActionNo, movesAfter } from './davinciMatch'
import { rollBack } from './stagedBoard'

/** Where the telling of moves begins. */
export interface Telling {
  /** The board that the user has seen last. */
  readonly board: DavinciMatch
  /** The number of the last move that they know. */
  readonly told: number
  /** Who began: the deal is told first. */
  readonly opener?: 'USER' | 'AGENT'
}

/**
 * What of a new answer is told move by move. Nothing when it brings no moves, or when nobody has followed the match so
 * far: then the page shows it as it is. `before` is the last answer, all of whose moves were told.
 */
export function planTelling(
  now: DavinciMatch,
  before: DavinciMatch | undefined,
  isNewMatch: boolean,
): Telling | undefined {
  if (!before) {
    const opener = isNewMatch ? findOpener(now) : undefined
    return opener && { board: rollBack(now), told: 0, opener }
  }
  const told = lastActionNo(before)
  const moves = movesAfter(now, told)
  if (moves.length === 0) return undefined
  const isAgentActing = moves.some(({ actorType }) => actorType === 'AGENT')
  return { board: isAgentActing ? { ...before, phase: 'AGENT_TURN', currentTurn: 'AGENT' } : before, told }
}

/** Nobody in a match that was played on: a reload brings its page back as it was opened, and the deal is long past. */
function findOpener(match: DavinciMatch): 'USER' | 'AGENT' | undefined {
  const moves = movesAfter(match, 0)
  const hasUserPlayed = moves.some(({ actorType, actionType }) => actorType === 'USER' && actionType !== 'DRAW')
  if (hasUserPlayed || !match.actions.some(({ actionType }) => actionType === 'START')) return undefined
  if (moves.some(({ actorType }) => actorType === 'AGENT')) return 'AGENT'
  const isNew = isActive(match) && moves.every(({ actionType }) => actionType === 'DRAW')
  return isNew && moves[0]?.tileId ? 'USER' : undefined
}
