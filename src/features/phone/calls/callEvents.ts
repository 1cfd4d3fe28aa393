import { pickInt, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { resolveMediaUrl } from '@/core/media/addresses'
import { showToast } from '@/ui/feedback'
import type { ReplyPiece } from './audio/replySound'
import type { CallEvent } from './line/callSocket'
import type { CallPhase } from './phases'
import type { createRecognition } from './recognition'
import type { Replies } from './replies'
import type { createTranscript } from './transcript'

/** What the call itself does about news. */
export interface CallHandlers {
  phase(): CallPhase
  show(phase: CallPhase, status: string): void
  showLiveText(text: string): void
  /** The user speaks, or has spoken. */
  handleSpeech(phase: CallPhase, status: string, text: string): void
  handleConnected(): void
  handleGreeted(): void
  handleLost(): void
  handleReady(event: JsonObject): void
  handleCut(roundId: string): void
  handleProblem(message: string): void
  handleEnd(event: JsonObject, isUsedUp: boolean): void
  handleUsedUp(message: string): void
}

interface CallEventInputs {
  readonly agentName: string
  readonly handlers: CallHandlers
  readonly recognition: ReturnType<typeof createRecognition>
  readonly replies: Replies
  readonly transcript: ReturnType<typeof createTranscript>
}

const turnOf = (event: JsonObject) => pickTextOr(event, ['turnId', 'turn_id'])
const roundOf = (event: JsonObject) => pickTextOr(event, ['roundId', 'round_id'])
const placeOf = (event: JsonObject) => pickInt(event, ['chunkIndex', 'chunk_index']) ?? 0
const textOfEvent = (event: JsonObject) => pickTextOr(event, ['text'])
const messageOf = (event: JsonObject) => pickTextOr(event, ['message'])

function decode(base64: string): Uint8Array<ArrayBuffer> | undefined {
  try {
    return base64 ? Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0)) : undefined
  } catch {
    return undefined
  }
}

/** Nothing without a turn: it couldn't be told from another reply. */
function readPiece(event: JsonObject): ReplyPiece | undefined {
  const roundId = roundOf(event)
  if (!roundId || !turnOf(event)) return undefined
  const url = resolveMediaUrl(pickTextOr(event, ['audioUrl', 'audio_url']))
  return {
    roundId,
    index: placeOf(event),
    bytes: decode(pickTextOr(event, ['audio_b64', 'audioB64'])),
    url: /^https?:/.test(url) ? url : '',
  }
}

/** What each kind of news means. The service may send others; they mean nothing. */
export function createCallEvents({ agentName, handlers, recognition, replies, transcript }: CallEventInputs) {
  const { show, showLiveText } = handlers
  const meanings: Record<string, (event: CallEvent) => void> = {
    socket_connecting: () => handlers.phase() === 'starting' && show('connectingSocket', '正在连接通话通道…'),
    socket_connected: handlers.handleConnected,
    socket_reconnecting: handlers.handleLost,
    call_socket_connected: handlers.handleGreeted,

    asr_waiting: () => recognition.waitFor('上一轮正在收尾，马上恢复实时识别…'),
    asr_starting: () => recognition.waitFor('正在连接 Fun-ASR 实时识别…'),
    asr_busy: recognition.handleBusy,
    asr_ready: handlers.handleReady,
    asr_error: (event) => recognition.handleError(messageOf(event)),
    asr_interim(event) {
      const text = textOfEvent(event)
      if (text) handlers.handleSpeech('hearingSpeech', '正在实时识别…', text)
    },
    asr_final: (event) => handlers.handleSpeech('recognizing', '已经听清，正在准备回复…', textOfEvent(event)),
    asr_result(event) {
      transcript.addUserLine(turnOf(event), textOfEvent(event))
      showLiveText('')
      show('thinking', `${agentName}正在思考…`)
    },

    ai_thinking: () => show('thinking', `${agentName}正在思考…`),
    ai_stream_started: () => show('thinking', `${agentName}正在组织语言…`),
    ai_reply_chunk: (event) => transcript.addAgentPiece(turnOf(event), placeOf(event), textOfEvent(event)),
    ai_reply_completed: (event) => transcript.addAgentLine(turnOf(event), textOfEvent(event)),

    tts_chunk_processing() {
      // of a reply that the user has cut short
      const isLate = ['speaking', 'hearingSpeech'].includes(handlers.phase())
      if (!isLate) show('synthesizing', `正在生成${agentName}的声音…`)
    },
    call_audio_chunk_ready(event) {
      const piece = readPiece(event)
      if (piece) replies.add(piece, `${agentName}正在说话…`)
    },
    call_audio_stream_end: (event) =>
      roundOf(event) && replies.endRound(roundOf(event), pickInt(event, ['totalChunks', 'total_chunks'])),
    call_audio_chunk_error: (event) => showToast(messageOf(event)),
    call_round_interrupted: (event) => handlers.handleCut(roundOf(event)),

    call_error: (event) => handlers.handleProblem(messageOf(event)),
    call_ended: (event) => handlers.handleEnd(event, event.reason === 'VOICE_TIME_EXHAUSTED'),
    voice_time_exhausted: (event) => handlers.handleUsedUp(messageOf(event)),
  }
  return (event: CallEvent) => {
    if (Object.hasOwn(meanings, event.type)) meanings[event.type]?.(event)
  }
}
