import type { ReplyPiece, ReplySound } from './replySound'

export type ReplyEvent =
  | { readonly kind: 'started' | 'ended' | 'roundCompleted'; readonly roundId: string }
  | { readonly kind: 'failed'; readonly roundId: string; readonly error: unknown }

export interface ReplyQueue {
  /**
   * Pieces sound in the order of their arrival. Answers false for one that won't: it came before, has no sound, or belongs
   * to an interrupted round.
   */
  add(piece: ReplyPiece): boolean
  /** No more pieces will come for this round; `total` says how many there were. */
  endRound(roundId: string, total?: number): void
  /** Silence at once. What still comes for the rounds until now is left out. */
  interrupt(): void
  close(): void
}

interface Round {
  readonly seen: Set<number>
  /** Pieces that haven't been heard to their end. */
  left: number
  total?: number
  isEnded: boolean
  isCompleted: boolean
  isInterrupted: boolean
}

/** What was accepted between two interruptions. */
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
/** A round whose end is never announced is over after this silence. */
const SILENCE_ENDS_ROUND_MS = 2_000
const KEPT_ROUNDS = 20

export function createReplyQueue(sound: ReplySound, tell: (event: ReplyEvent) => void): ReplyQueue {
  const rounds = new Map<string, Round>()
  let line = openLine()
  let silenceTimer: ReturnType<typeof setTimeout> | undefined

  function openLine(): Line {
    return { cut: new AbortController(), waiting: [], open: 0, laid: Promise.resolve(), heard: Promise.resolve() }
  }

  function findRound(id: string): Round {
    const known = rounds.get(id)
    if (known) return known
    const made: Round = { seen: new Set<number>(), left: 0, isEnded: false, isCompleted: false, isInterrupted: false }
    rounds.set(id, made)
    const [oldest] = rounds.keys()
    if (rounds.size > KEPT_ROUNDS && oldest !== undefined) rounds.delete(oldest)
    return made
  }

  function completeRound(roundId: string) {
    const round = findRound(roundId)
    if (!round.isEnded || round.isCompleted || round.isInterrupted || round.left > 0) return
    round.isCompleted = true
    const { total = round.seen.size, seen } = round
    if (total !== seen.size)
      console.debug(
        `[AI_CALL_AUDIO] round=${roundId} expected=${total} received=${seen.size}，本地队列已排空，仍恢复ASR`,
      )
    tell({ kind: 'roundCompleted', roundId })
  }

  function finishPiece(roundId: string) {
    const round = findRound(roundId)
    round.left--
    completeRound(roundId)
    if (round.left > 0 || round.isEnded) return
    silenceTimer = setTimeout(() => {
      round.isEnded = true
      completeRound(roundId)
      // the end was only assumed: a piece that comes yet opens the round again
      round.isEnded = false
    }, SILENCE_ENDS_ROUND_MS)
  }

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
      mine.heard = hear(mine, piece.roundId, laid, mine.heard)
    }
  }

  /** Tells of a piece when its turn has come; it was laid out long before. */
  async function hear(mine: Line, roundId: string, laid: Promise<{ ended?: Promise<void> }>, before: Promise<void>) {
    const outcome = await laid.catch((error: unknown) => ({ error }))
    await before
    if (mine !== line) return
    if ('error' in outcome) tell({ kind: 'failed', roundId, error: outcome.error })
    else {
      tell({ kind: 'started', roundId })
      await outcome.ended
      if (mine !== line) return
      tell({ kind: 'ended', roundId })
    }
    mine.open--
    finishPiece(roundId)
    openPieces(mine)
  }

  function interrupt() {
    clearTimeout(silenceTimer)
    // also those whose end was only assumed
    for (const round of rounds.values()) round.isInterrupted = true
    line.cut.abort()
    line = openLine()
    sound.stop()
  }

  return {
    add(piece) {
      const round = findRound(piece.roundId)
      if (round.isInterrupted || round.seen.has(piece.index) || !(piece.bytes?.length || piece.url)) return false
      clearTimeout(silenceTimer)
      round.seen.add(piece.index)
      round.left++
      round.isCompleted = false
      line.waiting.push(piece)
      openPieces(line)
      return true
    },
    endRound(roundId, total) {
      const round = findRound(roundId)
      round.total = total
      clearTimeout(silenceTimer)
      round.isEnded = true
      completeRound(roundId)
    },
    interrupt,
    close() {
      interrupt()
      sound.close()
    },
  }
}
