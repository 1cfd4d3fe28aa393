import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import { userPrefs } from '@/core/userPrefs'
import type { FollowedState } from '@/shared/followRecord'
import { onEachAnswer } from '../games'
import type { GomokuHint } from './api'
import { type GomokuMatch, isFinished } from './gomokuMatch'

interface KeptHint {
  /** The stones that it was given for. */
  readonly board: string
  readonly cell: number
  readonly message: string
}

const placeOf = (matchId: string) => `gomoku_hint:${matchId}`
const boardOf = ({ board }: GomokuMatch) => board.join('')

/**
 * The last hint of a match. While the board stays as it was, the user sees it again free of charge, also after leaving
 * the match or a reload: the service doesn't say which one it has given.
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
    /** The one for the board as it is now. */
    known,
    async find(): Promise<KeptHint | undefined> {
      await reading
      return known.get()
    },
    /** Also for somebody who has left meanwhile. */
    keep(before: GomokuMatch, { cell, message }: GomokuHint) {
      const board = boardOf(before)
      kept.set({ board, cell, message })
      prefs.write(placeOf(before.id), [board, String(cell), message]).catch(console.error)
    },
  }
}
