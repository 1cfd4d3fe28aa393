/*
 * Keeps a single `ShownBoard` that changes only through `learn`, which hands each event to
 * `advance`. Answers of the service and the user's taps both take this way. When a change leaves a
 * hidden cell, its watcher starts the thinking time, and the end of that time is reported as one
 * more event.
 */
import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { FollowedState } from '@/shared/followRecord'
import { showGameNotice } from '@/ui/feedback'
import { createSteppedPlay, onEachAnswer, type Step } from '../games'
import type { GomokuMatch } from './gomokuMatch'
import { advance, isOver, isTurn, type News, type ShownBoard } from './shownBoard'

/**
 * The board during a match: the user's selection, hints, and the agent's newest stone, which appears after some time
 * for thinking.
 */
export function followBoard(
  page: Pick<Page, 'alive' | 'onClose'>,
  match: Watchable<FollowedState<GomokuMatch>>,
  playSound: () => void,
) {
  const board = stateHolder<ShownBoard>({})
  const thinking = createSteppedPlay<Step>(page)
  const learn = (news: News) => board.set((now) => advance(now, news))

  const hiddenCell = derivedHolder(() => board.get().hiddenCell, [board])
  hiddenCell.watch((cell) => {
    // If the hidden cell disappears early, for example by an undo, the timer stops and no sound is
    // played.
    if (cell === undefined) return thinking.stop()
    thinking.play([{ lasts: board.get().match?.thinkMillis ?? 0 }], () => {
      playSound()
      learn({ what: 'thought' })
    })
  })
  onEachAnswer(match, (now) => learn({ what: 'answered', match: now }))

  return {
    state: board as Watchable<ShownBoard>,
    hiddenCell,
    isOver: derivedHolder(() => isOver(board.get()), [board]),
    showHint: (cell: number) => learn({ what: 'hinted', cell }),
    dropChoice: () => learn({ what: 'dropped' }),
    cancelChoice() {
      // While a request is running, the selection stays as it is.
      if (match.get().busy || board.get().cell === undefined) return
      haptic('selection')
      learn({ what: 'cancelled' })
    },
    /** Call this when the user taps a cell. */
    pick(cell: number) {
      const now = board.get()
      // Only a running move blocks the selection. During an undo or a hint, the user can still
      // choose a cell.
      if (!now.match || now.hiddenCell !== undefined || match.get().busy === 'move') return
      if (now.match.status === 'INVITED') return showGameNotice('等他回应后再开局')
      if (isOver(now)) return showGameNotice('这局已经结束了')
      // This check is silent, so the cases that deserve a notice come before it.
      if (!isTurn(now)) return
      // An index outside the board gives undefined, which isn't 0 either, and is refused like an
      // occupied cell.
      if (now.match.board[cell] !== 0) return showGameNotice('这里已经有棋子了', 'warning')
      haptic('selection')
      learn({ what: 'chosen', cell })
    },
  }
}
