import { derivedHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import type { FollowedState } from '@/shared/followRecord'
import { createSteppedPlay, type Step } from '../games'
import { type GomokuMatch, isFinished } from './gomokuMatch'

interface Thinking extends Step {
  readonly hiddenCell: number
}

const findAgentStone = ({ lastCell, board, userStone, status }: GomokuMatch): number | undefined =>
  lastCell === undefined || board[lastCell] === userStone || ['INVITED', 'DECLINED'].includes(status)
    ? undefined
    : lastCell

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
  let before: GomokuMatch | undefined
  /** Up to here the stones have been heard. */
  let heard = 0
  match.watch(({ value }) => {
    if (!value || value === before) return
    const last = before
    before = value
    if (last?.id !== value.id || value.moveCount < last.moveCount) {
      thinking.stop()
      heard = value.moveCount
      return
    }
    // news without a stone, such as a line that was said, leave the last one hidden
    if (value.moveCount <= heard) return
    heard = value.moveCount
    const hiddenCell = findAgentStone(value)
    if (hiddenCell !== undefined && value.thinkMillis > 0)
      return thinking.play([{ hiddenCell, lasts: value.thinkMillis }], playSound)
    thinking.stop()
    playSound()
  })
  return {
    hiddenCell: derivedHolder(() => thinking.state.get()?.hiddenCell, [thinking.state]),
    /** The match has ended, and its last stone is on the board. */
    isOver: derivedHolder(() => {
      const { value } = match.get()
      return value !== undefined && isFinished(value) && !thinking.state.get()
    }, [match, thinking.state]),
    /** The user's stone sounds as it is played, before anybody answers. */
    hearOwnStone() {
      heard = Math.max(heard, (before?.moveCount ?? 0) + 1)
      playSound()
    },
    /** It wasn't played after all. */
    forgetOwnStone() {
      heard = before?.moveCount ?? 0
    },
  }
}
