import { type DavinciMatch, isActive, lastActionNo, movesAfter } from './davinciMatch'
import { rollBack } from './stagedBoard'

/** From where on the moves are shown step by step. */
export interface Telling {
  /** The board that the user has seen last. */
  readonly board: DavinciMatch
  /** The number of the last move that the user has seen. */
  readonly told: number
  /** Who has begun. Only set for a new match, whose deal is shown first. */
  readonly opener?: 'USER' | 'AGENT'
}

/**
 * Decides which part of a new answer is shown move by move. Returns undefined if there are no new moves, or if the user
 * hasn't followed the match so far. The page then shows the match as it is. `before` is the last answer, whose moves
 * have all been shown.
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

/**
 * Returns who has begun a new match, and undefined if the user has already played. After a reload in the middle of a
 * match, its page opens as a new one, but must not show the deal again.
 */
function findOpener(match: DavinciMatch): 'USER' | 'AGENT' | undefined {
  const moves = movesAfter(match, 0)
  const hasUserPlayed = moves.some(({ actorType, actionType }) => actorType === 'USER' && actionType !== 'DRAW')
  if (hasUserPlayed || !match.actions.some(({ actionType }) => actionType === 'START')) return undefined
  if (moves.some(({ actorType }) => actorType === 'AGENT')) return 'AGENT'
  const isNew = isActive(match) && moves.every(({ actionType }) => actionType === 'DRAW')
  return isNew && moves[0]?.tileId ? 'USER' : undefined
}
