import { derivedHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import type { FollowedState } from '@/shared/followRecord'
import { createSteppedPlay, onEachAnswer, type Step } from '../games'
import { type GomokuMatch, isFinished } from './gomokuMatch'

interface Thinking extends Step {
  readonly hiddenCell: number
}

const findAgentStone = ({ lastCell, board, userStone }: GomokuMatch): number | undefined =>
  lastCell === undefined || board[lastCell] === userStone ? undefined : lastCell

/**
 * The answer to a move holds the agent's stone already: it stays hidden while the agent seems to think, and with it all
 * that it means, such as the end of the match.
 */
export function hideNewStone(
  page: Pick<Page, 'alive' | 'onClose'>,
  match: Watchable<FollowedState<GomokuMatch>>,
  playSound: () => void,
) {
  const thinking = createSteppedPlay<Thinking>(page)
  onEachAnswer(match, (now, before) => {
    // another match, or an undo
    if (now.id !== before?.id || now.moveCount < before.moveCount) return thinking.stop()
    // news without a stone, such as a line that was said, leave the last one hidden
    if (now.moveCount === before.moveCount) return
    const hiddenCell = findAgentStone(now)
    if (hiddenCell !== undefined) thinking.play([{ hiddenCell, lasts: now.thinkMillis }], playSound)
  })
  return {
    hiddenCell: derivedHolder(() => thinking.state.get()?.hiddenCell, [thinking.state]),
    /** The match has ended, and its last stone is on the board. */
    isOver: derivedHolder(() => {
      const { value } = match.get()
      return value !== undefined && isFinished(value) && !thinking.state.get()
    }, [match, thinking.state]),
  }
}
