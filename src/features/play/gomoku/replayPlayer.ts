/*
 * Holds the state of the replay page: the loaded match, the chosen step, and whether it is playing
 * or being shared. Automatic play and the user's own steps both end up in the same chosen step,
 * from which the picture to share is made.
 */
import { asyncHolder, derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { makePictureFile, shareOrSave } from '@/shared/posters/posterFile'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import { createSteppedPlay, type Step } from '../games'
import { fetchGomokuReplay } from './api'
import { GomokuReplayBoardPainter } from './GomokuReplayBoardPainter'
import { boardAt, findDecisiveStep, type GomokuReplay } from './gomokuReplay'

const EACH_MOVE = 520
/** The size of the shared picture, before it is scaled up. */
const PICTURE = { width: 360, height: 360 }

/** Returns what the board shows after this number of moves. */
export const pictureAt = (replay: GomokuReplay, step: number) => ({
  board: boardAt(replay, step),
  lastCell: replay.moves[step - 1]?.cell,
  winLine: step >= findDecisiveStep(replay) ? replay.winLine : [],
})

interface Shown extends Step {
  readonly step: number
}

/** Goes through a finished match, automatically or step by step. It begins with the move that decided the match. */
export function createReplayPlayer(page: Pick<Page, 'alive' | 'onClose'>, matchId: string) {
  const chosen = stateHolder(0)
  const isSharing = stateHolder(false)
  const replay = asyncHolder(async () => {
    const answer = await fetchGomokuReplay(matchId)
    // Set before the answer is returned, so the replay doesn't first appear with an empty board.
    chosen.set(findDecisiveStep(answer))
    return answer
  })
  const playing = createSteppedPlay<Shown>(page)
  playing.state.watch((shown) => {
    // When playing ends there is no shown step, and the chosen one stays where it was.
    if (shown) chosen.set(shown.step)
  })
  const countMoves = () => replay.state.get().value?.moves.length ?? 0

  // With 5 moves and a start at 3, this yields 3 and 4 and then sets 5 directly, so that playing
  // ends as soon as the last stone appears.
  function* goThrough(from: number): Generator<Shown> {
    for (let step = from; step < countMoves(); step++) yield { step, lasts: EACH_MOVE }
    chosen.set(countMoves())
  }
  const goTo = (step: number) => {
    // Stops first, or the running replay would soon overwrite the chosen step.
    playing.stop()
    chosen.set(step)
  }
  return {
    replay,
    step: chosen,
    isPlaying: derivedHolder(() => playing.state.get() !== undefined, [playing.state]),
    isSharing,
    goTo,
    goToDecision() {
      const { value } = replay.state.get()
      if (value) goTo(findDecisiveStep(value))
    },
    togglePlay() {
      if (playing.state.get()) return playing.stop()
      const step = chosen.get()
      // At the end, playing starts again from the empty board.
      playing.play(goThrough(step < countMoves() ? step : 0))
    },
    async share() {
      const { value } = replay.state.get()
      if (!value || isSharing.get()) return
      isSharing.set(true)
      // Read once before waiting, so the picture, the file name and the text name the same step
      // even if the user moves on meanwhile.
      const step = chosen.get()
      try {
        const name = `gomoku_${matchId}_${step}`
        const file = await makePictureFile(GomokuReplayBoardPainter, PICTURE, pictureAt(value, step), name)
        await shareOrSave(file, `我和${value.agentName}下的这一局，第 ${step} 手。`)
      } catch (error) {
        tellFailure(error, '分享失败，请稍后再试', (text) => showGameNotice(text, 'error'))
      } finally {
        // Also runs after a failure, otherwise the match could not be shared again.
        isSharing.set(false)
      }
    },
  }
}
