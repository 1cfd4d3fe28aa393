import { pickInt } from '@/core/fields'
import { createPiecePlayer } from './audio/piecePlayer'
import type { ReplySound } from './audio/replySound'
import { readPiece, roundOf } from './callEvents'
import type { CallEvent } from './line/callSocket'
import {
  findCurrent,
  findHeard,
  followReplies,
  isPausing,
  NO_REPLIES,
  type Replies,
  type ReplyNews,
} from './replyCourse'

interface RepliesInputs {
  readonly agentName: string
  onBegin(status: string): void
  /** The reply is over: it is the user's turn. */
  onEnd(): void
  onProblem(): void
  onReplay(canReplay: boolean): void
}

/** A reply whose end is never announced is over after this silence. */
const SILENCE_ENDS_REPLY_MS = 2000
const REPLAY = 'local-replay-'

/** Plays what the agent says. Which pieces are played, and when the user has the turn, is decided by `followReplies`. */
export function createReplies(
  openSound: () => ReplySound,
  { agentName, onBegin, onEnd, onProblem, onReplay }: RepliesInputs,
) {
  let replies: Replies = NO_REPLIES
  let speakingSince: number | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let replays = 0

  const begin = () =>
    onBegin(findCurrent(replies)?.id.startsWith(REPLAY) ? `正在重播${agentName}的回复…` : `${agentName}正在说话…`)

  const player = createPiecePlayer(openSound(), {
    onStart() {
      speakingSince ??= performance.now()
      begin()
    },
    onFailure(error) {
      console.debug(error)
      onProblem()
    },
    onEnd: () => learn({ what: 'heard' }),
  })

  function learn(news: ReplyNews) {
    const couldReplay = findHeard(replies) !== undefined
    const { order, ...next } = followReplies(replies, news)
    replies = next
    clearTimeout(timer)
    if (isPausing(replies)) timer = setTimeout(learn, SILENCE_ENDS_REPLY_MS, { what: 'quiet' })
    const canReplay = findHeard(replies) !== undefined
    if (canReplay !== couldReplay) onReplay(canReplay)
    if (news.what === 'piece' && news.piece && order === 'play') {
      player.play(news.piece)
      begin()
    }
    if (order === 'giveTurn') {
      speakingSince = undefined
      onEnd()
    }
  }

  function noteLoss(id: string, expected?: number) {
    const received = replies.kept.find((reply) => reply.id === id)?.pieces.length ?? 0
    if (expected !== undefined && expected !== received)
      console.debug(`[AI_CALL_AUDIO] round=${id} expected=${expected} received=${received}，本地队列排空后仍恢复ASR`)
  }

  return {
    /**
     * Milliseconds since the reply began to play: at its start, the microphone hears its echo. Infinity while nothing
     * is playing.
     */
    speaksFor: () => (speakingSince === undefined ? Number.POSITIVE_INFINITY : performance.now() - speakingSince),
    hear(event: CallEvent) {
      const id = roundOf(event)
      if (event.type === 'socket_connected') learn({ what: 'connected' })
      if (event.type === 'call_audio_chunk_error') learn({ what: 'piece', id })
      if (event.type === 'call_audio_stream_end' && id) {
        noteLoss(id, pickInt(event, ['totalChunks', 'total_chunks']))
        learn({ what: 'complete', id })
      }
      const piece = event.type === 'call_audio_chunk_ready' && readPiece(event)
      if (piece) learn({ what: 'piece', id, piece })
    },
    /** Whether a reply is over already, so that an event about it must be ignored. */
    isPast(id: string) {
      const current = findCurrent(replies)
      return id !== '' && (replies.cut.includes(id) || (current !== undefined && current.id !== id))
    },
    /** Stops the current reply and returns its id. */
    interrupt() {
      const id = findCurrent(replies)?.id ?? ''
      speakingSince = undefined
      learn({ what: 'cut' })
      player.silence()
      return id
    },
    /** Plays the last reply again. */
    replay() {
      const { pieces = [] } = findHeard(replies) ?? {}
      const id = `${REPLAY}${++replays}`
      for (const piece of pieces.toSorted((one, other) => one.index - other.index)) learn({ what: 'piece', id, piece })
      if (pieces.length > 0) learn({ what: 'complete', id })
    },
    close() {
      clearTimeout(timer)
      player.close()
    },
  }
}
