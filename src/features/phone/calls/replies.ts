import { createReplayStore } from './audio/replayStore'
import { createReplyQueue } from './audio/replyQueue'
import type { ReplyPiece, ReplySound } from './audio/replySound'

interface RepliesInputs {
  onBegin(status: string): void
  /** A reply was heard to its end: it is the user's turn. */
  onEnd(): void
  onProblem(): void
  onReplay(canReplay: boolean): void
}

/** What the agent says, as it is heard. */
export function createReplies(openSound: () => ReplySound, { onBegin, onEnd, onProblem, onReplay }: RepliesInputs) {
  const store = createReplayStore()
  /** The reply that came last; empty when it is the user's turn. */
  let roundId = ''
  let status = ''
  let speakingSince: number | undefined
  let replays = 0

  const queue = createReplyQueue(openSound(), (event) => {
    if (event.kind === 'started') {
      speakingSince ??= performance.now()
      onBegin(status)
    } else if (event.kind === 'failed') {
      console.debug(event.error)
      onProblem()
    } else if (event.kind === 'roundCompleted') {
      store.markComplete(event.roundId)
      onReplay(store.hasReply)
      // another one follows at once
      if (roundId !== event.roundId) return
      roundId = ''
      speakingSince = undefined
      onEnd()
    }
  })

  return {
    roundId: () => roundId,
    /** Milliseconds since the reply began: what is loud right then is its echo. Before that there is none. */
    speaksFor: () => (speakingSince === undefined ? Number.POSITIVE_INFINITY : performance.now() - speakingSince),
    add(piece: ReplyPiece, words: string) {
      // still on its way when the user spoke over it
      if (!queue.add(piece)) return
      roundId = piece.roundId
      status = words
      store.add(piece)
      onBegin(status)
    },
    endRound: queue.endRound,
    /** Silence. Answers which reply it was. */
    interrupt() {
      const cut = roundId
      roundId = ''
      speakingSince = undefined
      queue.interrupt()
      return cut
    },
    replay(words: string) {
      const id = `local-replay-${++replays}`
      const pieces = store.piecesAs(id)
      if (pieces.length === 0) return
      roundId = id
      status = words
      onBegin(status)
      for (const piece of pieces) queue.add(piece)
      queue.endRound(id)
    },
    close: queue.close,
  }
}

export type Replies = ReturnType<typeof createReplies>
