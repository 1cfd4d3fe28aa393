import { stateHolder, type Watchable } from '@/core/holders'
import { haptic } from '@/platform/phone'
import type { FollowedState } from '@/shared/followRecord'
import { showGameNotice } from '@/ui/feedback'
import { onEachAnswer } from '../games'
import { type GomokuMatch, isFinished, isUserTurn } from './gomokuMatch'

export interface GomokuChoice {
  /** Where the user wants to play. */
  readonly cell?: number
  /** Where the agent would play in the user's place. */
  readonly hint?: number
}

/** What the user thinks of playing. */
export function createChoice(match: Watchable<FollowedState<GomokuMatch>>, isThinking: () => boolean) {
  const choice = stateHolder<GomokuChoice>({})
  onEachAnswer(match, (now, before) => {
    if (now.id !== before?.id) return choice.reset()
    const { cell } = choice.get()
    if (cell !== undefined && (!isUserTurn(now) || now.board[cell] !== 0)) choice.patch({ cell: undefined })
    // what the agent would have played then says nothing of the board now
    if (now.moveCount !== before.moveCount) choice.patch({ hint: undefined })
  })
  return {
    state: choice as Watchable<GomokuChoice>,
    /** Chosen with it, unless the user has a point of their own in mind: then one more tap plays there. */
    showHint: (hint: number) => choice.patch({ hint, cell: choice.get().cell ?? hint }),
    drop: () => choice.reset(),
    cancel() {
      if (match.get().busy || choice.get().cell === undefined) return
      haptic('selection')
      choice.patch({ cell: undefined })
    },
    /** A tap on the board. */
    pick(cell: number) {
      const { value, busy } = match.get()
      if (!value || isThinking() || busy === 'move') return
      if (value.status === 'INVITED') return showGameNotice('等他回应后再开局')
      if (isFinished(value)) return showGameNotice('这局已经结束了')
      if (!isUserTurn(value)) return
      if (value.board[cell] !== 0) return showGameNotice('这里已经有棋子了', 'warning')
      haptic('selection')
      choice.set({ cell })
    },
  }
}
