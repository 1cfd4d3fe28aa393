import type { FollowedRecord } from '@/shared/followRecord'
import { createRepeatable } from '@/shared/outbox'

export interface GameMove<Game> {
  /** What the game's state calls it while it is on its way. */
  readonly name: string
  /** What tells it from others of that name, such as the cell or the words. */
  readonly detail?: string | number
  /** Told where the service gives no reason. */
  readonly failure: string
  send(requestId: string): Promise<Game>
  /** Whether the game shows it, for an answer that got lost. Unless given, anything new in the game is taken for it. */
  isDone?(now: Game): boolean
  /** The service has it: what was typed for it may go. Called also when the user has left meanwhile, and maybe twice. */
  onArrival?(): void
}

interface MoveRules<Game> {
  /** Differs from one state of the game to the next. */
  stampOf(game: Game): string
  tellProblem(error: unknown, fallback: string): void
}

/**
 * What the user does in a game. On the same state of the game the same move once more is a repeat: it goes out under the
 * id of the first, so that it is done once and paid once.
 */
export function createGameMoves<Game extends { readonly id: string }>(
  game: FollowedRecord<Game>,
  { stampOf, tellProblem }: MoveRules<Game>,
) {
  /** One for each name: a stone that was refused doesn't make anybody forget the id of an unclear hint. */
  const requests = new Map<string, ReturnType<typeof createRepeatable<Game>>>()
  const keyOf = (before: Game, detail: string | number = '') => [before.id, stampOf(before), detail].join()

  return {
    /**
     * The game as it is before a move; nothing while another runs, or when it isn't the time for it. After a load that
     * failed nobody knows what has happened since: then the user has to see that first.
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
    /** Answers the game after it. Nothing when it wasn't made, and then the user knows why. */
    async move(before: Game, one: GameMove<Game>): Promise<Game | undefined> {
      const { name, detail, failure, send, onArrival } = one
      const request = requests.get(name) ?? createRepeatable<Game>()
      requests.set(name, request)
      async function sendOnce() {
        const answer = await request.run(keyOf(before, detail), send)
        onArrival?.()
        return answer
      }
      const hasMoved = (now: Game) => stampOf(now) !== stampOf(before)
      try {
        const now = await game.command(name, sendOnce, one.isDone ?? hasMoved)
        if (now) onArrival?.()
        return now
      } catch (error) {
        tellProblem(error, failure)
        return undefined
      }
    },
    /** Whether the answer to this move got lost: once more it brings that answer, and costs nothing new. */
    isUnanswered: (before: Game, name: string) => requests.get(name)?.findOpen()?.key === keyOf(before),
  }
}
