/*
 * Shows the board as one large button and, below it, the buttons that cancel or confirm a selected
 * cell. A tap is turned into a cell and handed to the play, whose holders then bring the new
 * selection, hint and busy state back here. The painter gets these together with two animated
 * numbers, one for the mark on the last stone and one for the winning line.
 */
import { type MouseEvent, useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton } from '@/ui/buttons'
import { CrossFade } from '@/ui/CrossFade'
import { Icon } from '@/ui/Icon'
import { playFor } from '@/ui/painters/clock'
import { Painting } from '@/ui/painters/Painting'
import { findCell } from './boardGeometry'
import { GomokuBoardPainter } from './GomokuBoardPainter'
import styles from './GomokuBoardView.module.css'
import type { GomokuMatch } from './gomokuMatch'
import type { GomokuPlay } from './gomokuPlay'

const WOOD = assetUrl('assets/images/games/gomoku_maple_board.webp')
const PULSE = 1100
/** In milliseconds. Must be complete before the result covers the board. */
const WINNING_LINE = 600

/** Returns a number that runs once from 0 to 1 when `isOn` becomes true. */
function useRun(isOn: boolean, duration: number): number {
  const [progress, setProgress] = useState(0)
  // The effect returns the stop function as its cleanup, so a run ends when the flag changes or
  // the view goes away. When the flag is off, the number goes back to 0, ready for the next run.
  useEffect(() => {
    if (!isOn) return setProgress(0)
    return playFor(duration, setProgress).stop
  }, [isOn, duration])
  return progress
}

interface GomokuBoardViewProps {
  match: GomokuMatch
  play: GomokuPlay
}

/** The board, with the buttons for a selected cell. */
export function GomokuBoardView({ match, play }: GomokuBoardViewProps) {
  // A cell can be 0, so the checks below compare with undefined and don't test for a truthy value.
  const { cell, hint, hiddenCell } = useHolder(play.board)
  const isOver = useHolder(play.isOver)
  // While this is set, both buttons lose their tap handlers. The value "move" also shows the
  // spinner on the confirm button.
  const busy = useHolder(play.state, (state) => state.busy)
  // Moving the selection straight from one cell to another keeps the condition true, so the run
  // doesn't start again.
  const pulse = useRun(cell !== undefined, PULSE)
  // A match that ends without a winning line has nothing to animate.
  const winProgress = useRun(isOver && match.winLine.length > 0, WINNING_LINE)
  // The match can already contain a stone that the user must not see yet. The painter then gets a
  // copy of the board without it and no last cell, because the mark would give its place away. The
  // match itself stays unchanged.
  const isHidden = hiddenCell !== undefined

  const tap = ({ currentTarget, clientX, clientY }: MouseEvent) => {
    // Both the click and the rectangle are measured from the viewport, so the difference is right
    // even when the page is scrolled.
    const { left, top, width } = currentTarget.getBoundingClientRect()
    const tapped = findCell(clientX - left, clientY - top, width)
    if (tapped !== undefined) play.pick(tapped)
  }
  return (
    <>
      <div className={styles.frame}>
        <button
          type="button"
          className={styles.board}
          style={{ backgroundImage: `url(${WOOD})` }}
          aria-label="五子棋棋盘"
          data-testid="gomoku-board"
          onClick={tap}
        >
          <Painting
            paint={GomokuBoardPainter}
            inputs={{
              board: isHidden ? match.board.with(hiddenCell, 0) : match.board,
              lastCell: isHidden ? undefined : match.lastCell,
              preview: cell,
              hint,
              userStone: match.userStone,
              pulse,
              winLine: match.winLine,
              winProgress,
            }}
          />
        </button>
      </div>
      <div className={styles.actions}>
        <CrossFade name={cell === undefined ? 'none' : `${cell}`} ms={180}>
          {cell !== undefined && (
            <div className={styles.pair}>
              <ActionButton
                label="取消选择"
                title="取消选择"
                className={styles.cancel}
                testId="gomoku-move-cancel"
                onTap={busy ? undefined : play.cancelChoice}
              >
                <Icon name="close" size={20} />
              </ActionButton>
              <ActionButton
                label="确认落子"
                title="确认落子"
                className={styles.confirm}
                busy={busy === 'move'}
                spinnerSize={17}
                testId="gomoku-move-confirm"
                onTap={busy ? undefined : () => void play.play()}
              >
                <Icon name="check" size={20} />
              </ActionButton>
            </div>
          )}
        </CrossFade>
      </div>
    </>
  )
}
