import type { HapticKind } from '@/platform/phone'
import type { Step } from '../games'
import type { Telling } from './davinciCourse'
import { type DavinciAction, type DavinciMatch, isActive, movesAfter } from './davinciMatch'
import { cards, describeMove, type StageCard } from './stageCards'
import { applyMove } from './stagedBoard'

export interface Stage extends Step {
  readonly card: StageCard
  /** The board as it looks in this step. */
  readonly board: DavinciMatch
  /** The tile that the step is about. */
  readonly focusId?: string
  /** Played when the step begins. */
  readonly sound?: readonly [name: string, volume: number]
  readonly touch?: HapticKind
  /** The step lasts until the user has looked at the dealt tiles. */
  readonly isForUser?: boolean
}

/** Added to the duration of each move's last card, in milliseconds. */
const REST = 420

/**
 * Shows the moves one after the other, including those that arrive meanwhile, because `readMatch` returns the latest
 * answer. A new match begins with the deal, and then waits until the user has looked at the tiles.
 */
export function* tellMoves({ board: start, told: known, opener }: Telling, readMatch: () => DavinciMatch) {
  let board = start
  let told = known
  let hasObserved = false
  type More = Partial<Pick<Stage, 'focusId' | 'sound' | 'touch' | 'isForUser'>>
  const show = (id: string, card: Omit<StageCard, 'id'>, lasts: number, more: More = {}): Stage => ({
    card: { id, ...card },
    board,
    lasts,
    ...more,
  })

  function takeMove(): DavinciAction | undefined {
    const [move] = movesAfter(readMatch(), told)
    if (move) told = move.actionNo
    return move
  }

  function* tell(move: DavinciAction): Generator<Stage> {
    const match = readMatch()
    const { id, actionType, tileId: focusId, guessedNumber: guessed, correct, content } = move
    const after = applyMove(board, match, move)
    const words = describeMove(match, after, move)
    const isDraw = actionType === 'DRAW'
    const observes = words.isAgents && !hasObserved
    if (observes) {
      hasObserved = true
      yield show(`${id}:observe`, cards.observe(words, match.agentName, isDraw), 900)
    }
    switch (actionType) {
      case 'DRAW': {
        const sound = ['card_slide', 0.48] as const
        if (!observes) yield show(`${id}:draw`, cards.draw(words), 950, { sound })
        board = after
        const more = { focusId, touch: 'selection', ...(observes && { sound }) } as const
        return yield show(`${id}:placed`, cards.placed(words), 1450 + REST, more)
      }
      case 'GUESS': {
        const isRight = correct === true
        const target = { focusId, sound: ['notice', 0.5], touch: 'selection' } as const
        yield show(`${id}:target`, cards.target(words), 1350, target)
        yield show(`${id}:guess`, cards.guess(words, guessed), 1600, { focusId, touch: 'light' })
        return yield show(`${id}:result`, cards.result(words, guessed, isRight), 1450 + REST, {
          focusId,
          sound: isRight ? ['result', 0.66] : ['piece_capture', 0.58],
          touch: isRight ? 'medium' : 'heavy',
        })
      }
      case 'REVEAL': {
        board = after
        const more = { focusId, sound: ['card_reveal', 0.6], touch: 'medium' } as const
        return yield show(`${id}:reveal`, cards.reveal(words, correct === false), 1700 + REST, more)
      }
      case 'STAND':
        board = after
        return yield show(`${id}:stand`, cards.stand(words), 1300 + REST, { sound: ['notice', 0.42] })
      case 'FINISH':
        return yield show(`${id}:finish`, cards.finish(content), 1450 + REST, { sound: ['result', 0.76] })
      default:
        return yield show(`${id}:update`, cards.update(content), 1100 + REST, { focusId })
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
      const more = { focusId: draw?.tileId, isForUser: true }
      yield show('opening:ready', cards.ready(words, isAgentFirst), Number.POSITIVE_INFINITY, more)
    }
  }
  // moves that were made while the user was looking at the tiles
  hasObserved = false
  yield* tellAll()
}
