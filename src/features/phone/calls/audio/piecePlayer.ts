import type { ReplyPiece, ReplySound } from './replySound'

interface PlayerListener {
  /** A piece begins to sound. */
  onStart(): void
  onFailure(error: unknown): void
  /** The next piece has had its turn, whether it sounded or failed. */
  onEnd(): void
}

export interface PiecePlayer {
  /** Behind those that were given before. */
  play(piece: ReplyPiece): void
  /** At once. Nothing more is told of the pieces until now. */
  silence(): void
  close(): void
}

/** What was given between two silences. */
interface Line {
  readonly cut: AbortController
  readonly waiting: ReplyPiece[]
  /** Pieces that are loading, laid out or sounding. */
  open: number
  /** Settles when the last opened piece lies on the clock, or couldn't be loaded. */
  laid: Promise<unknown>
  /** Settles when the last opened piece has been heard. */
  heard: Promise<void>
}

/**
 * So many are loaded and laid out at a time: enough to bridge a slow network and a page that stands still for a second.
 * The others stay as they came, since decoded sound takes ten times the room.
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

/** Plays pieces of speech one behind the other. */
export function createPiecePlayer(sound: ReplySound, { onStart, onFailure, onEnd }: PlayerListener): PiecePlayer {
  let line = openLine()

  function openPieces(mine: Line) {
    while (mine.open < OPEN_PIECES) {
      const piece = mine.waiting.shift()
      if (!piece) return
      mine.open++
      const limit = AbortSignal.any([mine.cut.signal, AbortSignal.timeout(LOAD_WITHIN_MS)])
      // in an object, because whoever waits for a promise of a promise waits for both
      const laid = Promise.all([sound.load(piece, limit), mine.laid]).then(([ready]) => ({
        ended: mine === line ? sound.play(ready) : undefined,
      }))
      mine.laid = laid.catch(() => {})
      mine.heard = hear(mine, laid, mine.heard)
    }
  }

  /** Tells of a piece when its turn has come; it was laid out long before. */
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
