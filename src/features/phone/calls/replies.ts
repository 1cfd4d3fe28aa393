import { pickInt } from '@/core/fields'
import { createReplayStore } from './audio/replayStore'
import { createReplyQueue } from './audio/replyQueue'
import type { ReplySound } from './audio/replySound'
import { readPiece, roundOf } from './callEvents'
import type { CallEvent } from './line/callSocket'

interface RepliesInputs {
  readonly agentName: string
  onBegin(status: string): void
  /** A reply was heard to its end: it is the user's turn. */
  onEnd(): void
  onProblem(): void
  onReplay(canReplay: boolean): void
}

/** What the agent says, as it is heard. */
export function createReplies(
  openSound: () => ReplySound,
  { agentName, onBegin, onEnd, onProblem, onReplay }: RepliesInputs,
) {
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
    /** Milliseconds since the reply began: what is loud right then is its echo. Before that there is none. */
    speaksFor: () => (speakingSince === undefined ? Number.POSITIVE_INFINITY : performance.now() - speakingSince),
    hear(event: CallEvent) {
      if (event.type === 'call_audio_chunk_ready') {
        const piece = readPiece(event)
        // still on its way when the user spoke over it
        if (!piece || !queue.add(piece)) return
        roundId = piece.roundId
        status = `${agentName}正在说话…`
        store.add(piece)
        onBegin(status)
      }
      if (event.type === 'call_audio_stream_end' && roundOf(event))
        queue.endRound(roundOf(event), pickInt(event, ['totalChunks', 'total_chunks']))
    },
    /** Whether the service speaks of a reply that is over already. */
    isPast: (id: string) => id !== '' && roundId !== '' && id !== roundId,
    /** Silence. Answers which reply it was. */
    interrupt() {
      const cut = roundId
      roundId = ''
      speakingSince = undefined
      queue.interrupt()
      return cut
    },
    replay() {
      const id = `local-replay-${++replays}`
      const pieces = store.piecesAs(id)
      if (pieces.length === 0) return
      roundId = id
      status = `正在重播${agentName}的回复…`
      onBegin(status)
      for (const piece of pieces) queue.add(piece)
      queue.endRound(id)
    },
    close: queue.close,
  }
}
