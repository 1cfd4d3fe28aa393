/*
 * Translates the events of the call service into what the rest of the call works with. Small
 * readers fetch single fields and accept two spellings of the ids, `readPiece` extracts a playable
 * piece of a reply, and `readNews` maps the type of an event to news for `advance`. Nothing here
 * keeps state, so the same event gives the same result each time.
 */
import { pickInt, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { resolveMediaUrl } from '@/core/media/addresses'
import type { ReplyPiece } from './audio/replySound'
import type { CallNews } from './course'
import type { CallEvent } from './line/callSocket'

export const turnOf = (event: JsonObject) => pickTextOr(event, ['turnId', 'turn_id'])
export const roundOf = (event: JsonObject) => pickTextOr(event, ['roundId', 'round_id'])
/**
 * A piece without a place counts as the first.
 */
export const placeOf = (event: JsonObject) => pickInt(event, ['chunkIndex', 'chunk_index']) ?? 0
export const wordsOf = (event: JsonObject) => pickTextOr(event, ['text'])
export const messageOf = (event: JsonObject) => pickTextOr(event, ['message'])

/**
 * `atob` throws on malformed text. That is treated like missing sound, so `readPiece` can still
 * use the address.
 */
function decode(base64: string): Uint8Array<ArrayBuffer> | undefined {
  try {
    return base64 ? Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0)) : undefined
  } catch {
    return undefined
  }
}

/** Returns undefined if the piece has no sound, or no ids that show to which reply it belongs. */
export function readPiece(event: JsonObject): ReplyPiece | undefined {
  const bytes = decode(pickTextOr(event, ['audio_b64', 'audioB64']))
  const address = resolveMediaUrl(pickTextOr(event, ['audioUrl', 'audio_url']))
  // Other schemes and relative addresses count as no address.
  const url = /^https?:/.test(address) ? address : ''
  if (!roundOf(event) || !turnOf(event) || !(bytes?.length || url)) return undefined
  return { index: placeOf(event), bytes, url }
}

/** Returns what an event means for the state of the call; undefined if it only contains text or sound. */
export function readNews(event: CallEvent, agentName: string): CallNews | undefined {
  switch (event.type) {
    case 'socket_connecting':
      return { what: 'connecting' }
    case 'socket_connected':
      return { what: 'connected' }
    case 'socket_reconnecting':
      return { what: 'lost' }
    case 'call_socket_connected':
      return { what: 'greeted' }

    case 'asr_waiting':
      return { what: 'readying', status: '上一轮正在收尾，马上恢复实时识别…' }
    case 'asr_starting':
      return { what: 'readying', status: '正在连接 Fun-ASR 实时识别…' }
    case 'asr_busy':
      return { what: 'busy' }
    case 'asr_ready':
      return { what: 'ready' }
    case 'asr_error':
      return { what: 'deaf', message: messageOf(event) }

    case 'asr_interim': {
      const text = wordsOf(event)
      // An interim result without text isn't speech and must not move the call to `hearingSpeech`.
      return text ? { what: 'speech', phase: 'hearingSpeech', status: '正在实时识别…', text } : undefined
    }
    case 'asr_final':
      // Unlike an interim result, a final one is reported even with an empty text, because it
      // still ends the user's turn.
      return { what: 'speech', phase: 'recognizing', status: '已经听清，正在准备回复…', text: wordsOf(event) }

    case 'asr_result':
    case 'ai_thinking':
      return { what: 'working', phase: 'thinking', status: `${agentName}正在思考…` }
    case 'ai_stream_started':
      return { what: 'working', phase: 'thinking', status: `${agentName}正在组织语言…` }
    case 'tts_chunk_processing':
      return { what: 'working', phase: 'synthesizing', status: `正在生成${agentName}的声音…` }

    case 'call_round_interrupted':
    case 'call_error':
      // Both end the current reply or turn without ending the call.
      return { what: 'cut' }
    case 'call_ended':
      // Only this reason makes the call offer more voice time. Any other end is an ordinary one.
      return { what: 'ended', status: '通话已结束', isVoiceUsedUp: event.reason === 'VOICE_TIME_EXHAUSTED' }
    case 'voice_time_exhausted':
      return { what: 'ended', status: '语音时长已用完', isVoiceUsedUp: true }
    default:
      return undefined
  }
}
