import type { ReplyPiece, ReplySound } from './replySound'

interface PlayerListener {
  /** A piece starts to play. */
  onStart(): void
  onFailure(error: unknown): void
  /** A piece has ended or has failed. Called once for each piece, in order. */
  onEnd(): void
}

export interface PiecePlayer {
  /** Plays a piece after all earlier ones. */
  play(piece: ReplyPiece): void
  /** Stops all pieces immediately. The listener no longer hears of them. */
  silence(): void
  close(): void
}

/** The pieces that were added between two calls of `silence`. */
interface Line {
  readonly cut: AbortController
  readonly waiting: ReplyPiece[]
  /** Number of pieces that are loading, scheduled or playing. */
  open: number
  /** Settles when the last opened piece was scheduled, or couldn't be loaded. */
  laid: Promise<unknown>
  /** Settles when the last opened piece has ended. */
  heard: Promise<void>
}

/**
 * How many pieces are loaded and scheduled in advance: enough for a slow network, or for a page that is busy for a
 * second. The others aren't decoded yet, because decoded sound takes ten times the memory.
 */
const OPEN_PIECES = 4
const LOAD_WITHIN_MS = 15_000

const openLine = (): Line => ({
  cut: new AbortController(),
  waiting: [],
  open: 0,
  laid: Promise.resolve(),
  heard: Promise.resolve(),
})

/** Plays pieces of speech one after the other. */
export function createPiecePlayer(sound: ReplySound, { onStart, onFailure, onEnd }: PlayerListener): PiecePlayer {
  let line = openLine()

  function openPieces(mine: Line) {
    while (mine.open < OPEN_PIECES) {
      const piece = mine.waiting.shift()
      if (!piece) return
      mine.open++
      const limit = AbortSignal.any([mine.cut.signal, AbortSignal.timeout(LOAD_WITHIN_MS)])
      // in an object, because `laid` would otherwise also wait for the inner promise
      const laid = Promise.all([sound.load(piece, limit), mine.laid]).then(([ready]) => ({
        ended: mine === line ? sound.play(ready) : undefined,
      }))
      mine.laid = laid.catch(() => {})
      mine.heard = hear(mine, laid, mine.heard)
    }
  }

  /** Calls the listener when it is the piece's turn. The piece itself was scheduled long before. */
  async function hear(mine: Line, laid: Promise<{ ended?: Promise<void> }>, before: Promise<void>) {
    const outcome = await laid.catch((error: unknown) => ({ error }))
    await before
    if (mine !== line) return
    if ('error' in outcome) onFailure(outcome.error)
    else {
      onStart()
      await outcome.ended
      if (mine !== line) return
    }
    mine.open--
    onEnd()
    openPieces(mine)
  }

  function silence() {
    line.cut.abort()
    line = openLine()
    sound.stop()
  }

  return {
    play(piece) {
      line.waiting.push(piece)
      openPieces(line)
    },
    silence,
    close() {
      silence()
      sound.close()
    },
  }
}
