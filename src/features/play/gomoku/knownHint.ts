import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import { userPrefs } from '@/core/userPrefs'
import type { FollowedState } from '@/shared/followRecord'
import { onEachAnswer } from '../games'
import type { GomokuHint } from './api'
import { type GomokuMatch, isFinished } from './gomokuMatch'

interface KeptHint {
  /** The board that the hint was given for. */
  readonly board: string
  readonly cell: number
  readonly message: string
}

const placeOf = (matchId: string) => `gomoku_hint:${matchId}`
const boardOf = ({ board }: GomokuMatch) => board.join('')

/**
 * Keeps the last hint of a match, because the service doesn't return it again. While the board doesn't change, the user
 * can see it for free, even after leaving the match or reloading the page.
 */
export function keepHint(match: Watchable<FollowedState<GomokuMatch>>) {
  const prefs = userPrefs()
  const kept = stateHolder<KeptHint | undefined>(undefined)
  let reading = Promise.resolve()

  async function read(matchId: string) {
    const [board, cell, message] = (await prefs.readTextList(placeOf(matchId))) ?? []
    if (board && cell && message && match.get().value?.id === matchId) kept.set({ board, cell: Number(cell), message })
  }
  onEachAnswer(match, (now, before) => {
    if (now.id !== before?.id) {
      kept.reset()
      reading = read(now.id).catch(console.error)
    }
    if (isFinished(now)) prefs.remove(placeOf(now.id)).catch(console.error)
  })

  const known = derivedHolder(() => {
    const { value } = match.get()
    const hint = kept.get()
    return value && hint?.board === boardOf(value) ? hint : undefined
  }, [match, kept])
  return {
    /** The hint for the current board. */
    known,
    async find(): Promise<KeptHint | undefined> {
      await reading
      return known.get()
    },
    /** Also stores the hint if the user has left the match meanwhile. */
    keep(before: GomokuMatch, { cell, message }: GomokuHint) {
      const board = boardOf(before)
      kept.set({ board, cell, message })
      prefs.write(placeOf(before.id), [board, String(cell), message]).catch(console.error)
    },
  }
}
