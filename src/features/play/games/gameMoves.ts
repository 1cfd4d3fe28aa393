import { hasCode, UnclearAnswerError } from '@/core/api'
import type { FollowedRecord } from '@/shared/followRecord'
import { failAfterLanding, isLost, outboxFor } from '@/shared/outbox'

export interface GameMove<Game> {
  /** The value of the state's `busy` while the move is being sent. */
  readonly name: string
  /** Distinguishes moves with the same name, for example by their cell or text. */
  readonly detail?: string | number
  /** Shown if the service gives no reason. */
  readonly failure: string
  send(requestId: string): Promise<Game>
  /** After a lost answer, returns whether the game contains the move. By default, any change of the game counts. */
  isDone?(now: Game): boolean
  /**
   * The service has received the move, so its text can be removed from the input. Also called after the user has left,
   * and maybe twice.
   */
  onArrival?(): void
}

interface MoveRules<Game> {
  /** Returns a different text for each state of the game. */
  stampOf(game: Game): string
  tellProblem(error: unknown, fallback: string): void
}

const moves = outboxFor('game move', { endsWithRefusal: true, forgetsOvertaken: true })

/**
 * Sends the user's moves. If the user repeats a move while the game hasn't changed, it has the same request id, so that
 * it is only carried out and paid once, also after leaving the game or reloading the page.
 */
export function createGameMoves<Game extends { readonly id: string }>(
  game: FollowedRecord<Game>,
  { stampOf, tellProblem }: MoveRules<Game>,
) {
  /** One for each name, so that a stone, for example, doesn't remove the id of a hint whose answer got lost. */
  const placeOf = ({ id }: Game, name: string) => `${id} ${name}`
  const keyOf = (before: Game, detail: string | number = '') => [stampOf(before), detail].join()

  return {
    /**
     * Returns the game before a move, or undefined if another move is running or `isTime` returns false. If the last
     * load has failed, the game is loaded first. If it has changed, this returns undefined, because the user has to see
     * the changes before the next move.
     */
    async readGame(isTime: (game: Game) => boolean): Promise<Game | undefined> {
      const read = () => {
        const { value, busy } = game.state.get()
        return value && !busy && isTime(value) ? value : undefined
      }
      const known = read()
      if (!known || !game.state.get().error) return known
      await game.refresh()
      const { error } = game.state.get()
      if (error) tellProblem(error, '暂时看不到最新的局面，请稍后重试')
      const now = error ? undefined : read()
      return now && stampOf(now) === stampOf(known) ? now : undefined
    },
    /** Returns the game after the move. If it fails, this tells the user why and returns undefined. */
    async move(before: Game, one: GameMove<Game>): Promise<Game | undefined> {
      const { name, detail, failure, send, onArrival } = one
      async function sendOnce() {
        // a late undo, for example, would take back what the user has played since
        const answer = await moves.send({ place: placeOf(before, name), key: keyOf(before, detail) }, ({ id }) =>
          failAfterLanding(() => send(id)),
        )
        onArrival?.()
        return answer
      }
      const hasMoved = (now: Game) => stampOf(now) !== stampOf(before)
      try {
        const now = await game.command(name, sendOnce, one.isDone ?? hasMoved)
        if (now) onArrival?.()
        return now
      } catch (error) {
        // if a gateway gave up, the move may still arrive, so don't say that it failed
        tellProblem(hasCode(error, 504) ? new UnclearAnswerError('没有收到结果，请检查网络') : error, failure)
        return undefined
      }
    },
    /** Whether the answer to this move got lost. A repeat then returns that answer and costs nothing. */
    async isUnanswered(before: Game, name: string): Promise<boolean> {
      await moves.ready()
      const lost = moves.state.get().filter(isLost)
      return lost.some(({ place, key }) => place === placeOf(before, name) && key === keyOf(before))
    },
  }
}
