import type { HapticKind } from '@/platform/phone'
import type { Step } from '../games'
import { type DavinciAction, type DavinciMatch, isActive } from './davinciMatch'
import { cards, describeMove, type StageCard } from './stageCards'
import { applyMove } from './stagedBoard'

export interface Stage extends Step {
  readonly card: StageCard
  /** The board up to this moment. */
  readonly board: DavinciMatch
  /** The tile that it is about. */
  readonly focusId?: string
  /** The user looks at what was dealt, and says when. */
  readonly isForUser?: boolean
}

interface Telling {
  /** The newest that the service has said. */
  readMatch(): DavinciMatch
  /** The next move that nobody has told yet, also of an answer that came meanwhile. */
  takeMove(): DavinciAction | undefined
  playSound(name: string, volume: number): void
  feel(kind: HapticKind): void
}

/** After each move, besides the time of its last card. */
const REST = 420

/**
 * Tells moves one after the other, from the board that the user has seen last. A new match begins with the deal, and
 * waits at its end until the user has looked at the tiles.
 */
export function* tellMoves(
  { readMatch, takeMove, playSound, feel }: Telling,
  start: DavinciMatch,
  opener?: 'USER' | 'AGENT',
): Generator<Stage> {
  let board = start
  let hasObserved = false
  const show = (id: string, card: Omit<StageCard, 'id'>, lasts: number, focusId?: string): Stage => ({
    card: { id, ...card },
    board,
    focusId,
    lasts,
  })

  function* tell(move: DavinciAction): Generator<Stage> {
    const match = readMatch()
    const { id, actionType, tileId, guessedNumber: guessed, correct, content } = move
    const after = applyMove(board, match, move)
    const words = describeMove(match, after, move)
    const isDraw = actionType === 'DRAW'
    const observes = words.isAgents && !hasObserved
    if (observes) {
      hasObserved = true
      yield show(`${id}:observe`, cards.observe(words, match.agentName, isDraw), 900)
    }
    switch (actionType) {
      case 'DRAW':
        playSound('card_slide', 0.48)
        if (!observes) yield show(`${id}:draw`, cards.draw(words), 950)
        board = after
        feel('selection')
        return yield show(`${id}:placed`, cards.placed(words), 1450 + REST, tileId)
      case 'GUESS': {
        const isRight = correct === true
        playSound('notice', 0.5)
        feel('selection')
        yield show(`${id}:target`, cards.target(words), 1350, tileId)
        feel('light')
        yield show(`${id}:guess`, cards.guess(words, guessed), 1600, tileId)
        if (isRight) playSound('result', 0.66)
        else playSound('piece_capture', 0.58)
        feel(isRight ? 'medium' : 'heavy')
        return yield show(`${id}:result`, cards.result(words, guessed, isRight), 1450 + REST, tileId)
      }
      case 'REVEAL':
        playSound('card_reveal', 0.6)
        feel('medium')
        board = after
        return yield show(`${id}:reveal`, cards.reveal(words, correct === false), 1700 + REST, tileId)
      case 'STAND':
        playSound('notice', 0.42)
        board = after
        return yield show(`${id}:stand`, cards.stand(words), 1300 + REST)
      case 'FINISH':
        playSound('result', 0.76)
        return yield show(`${id}:finish`, cards.finish(content), 1450 + REST)
      default:
        return yield show(`${id}:update`, cards.update(content), 1100 + REST, tileId)
    }
  }

  let draw: DavinciAction | undefined
  function* tellAll(): Generator<Stage> {
    for (let move = takeMove(); move; move = takeMove()) {
      if (move.actionType === 'DRAW' && move.actorType === 'USER') draw = move
      yield* tell(move)
    }
  }

  if (opener) {
    const isAgentFirst = opener === 'AGENT'
    yield show('opening:deal', cards.deal(isAgentFirst), 1600)
    yield* tellAll()
    const match = readMatch()
    if (isActive(match)) {
      board = match
      const words = draw && describeMove(match, match, draw)
      const card = cards.ready(words, isAgentFirst)
      yield { ...show('opening:ready', card, Number.POSITIVE_INFINITY, draw?.tileId), isForUser: true }
    }
  }
  // whatever was played while the user looked
  hasObserved = false
  yield* tellAll()
}
