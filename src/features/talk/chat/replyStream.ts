import { parseSafetyNotice, restrictionFromStreamError } from '@/core/accountWarnings'
import { readEventStream, type StreamItem } from '@/core/api'
import { asJsonObject, isAbsent, type JsonObject, parseJson, textOf } from '@/core/json'
import { prompts } from '@/core/prompts'
import { UnclearAnswerError } from '@/shared/outbox'
import type { AffinityInfo } from './records/affinity'
import { type ChatMessage, makeMessage } from './records/message'
import { type ChatStreamEvent, parseChatStreamEvent } from './records/streamEvent'
import { failureOfEvent } from './replyFailures'

export type { ChatStreamEvent }

function tellRestriction(object: JsonObject) {
  const restriction = restrictionFromStreamError(object)
  if (restriction) prompts.restriction(restriction)
}

/** Some refusals are plain JSON instead of a stream. Returns them like an "error" event of a stream. */
function parseRawErrorBody(text: string): ChatStreamEvent | undefined {
  let object: JsonObject | undefined
  try {
    object = asJsonObject(parseJson(text))
  } catch {
    return undefined
  }
  const code = textOf(object?.code).trim()
  if (!object || ['', '0', '200'].includes(code)) return undefined
  tellRestriction(object)
  const message = object.message ?? object.msg
  return { type: 'error', code, message: isAbsent(message) ? undefined : textOf(message) }
}

function decodeStreamEvent({ event, data }: StreamItem): ChatStreamEvent | undefined {
  // Some services end the stream with this, others send more after it.
  if (data.trim() === '[DONE]') return undefined
  const object = asJsonObject(parseJson(data))
  if (!object) throw new Error('聊天流事件不是 JSON 对象')
  if (event === 'safety_notice') {
    const notice = parseSafetyNotice(object.safety_notice ?? object.data ?? object)
    if (notice) prompts.safety(notice)
    return undefined
  }
  const decoded = parseChatStreamEvent(object, event)
  if (decoded.type === 'error') tellRestriction(object)
  return decoded
}

export async function* readReplyEvents(
  stream: ReadableStream<Uint8Array<ArrayBuffer>>,
): AsyncGenerator<ChatStreamEvent, void> {
  for await (const item of readEventStream(stream)) {
    const event = item.isPlain ? parseRawErrorBody(item.data) : decodeStreamEvent(item)
    if (event) yield event
  }
}

export interface ReplyWatcher {
  /** In milliseconds. Used for the reply's id if the service doesn't send one. */
  readonly startedAt: number
  /** Called with the whole text so far, from time to time and at the end. */
  show(text: string): void
  applyAffinity(affinity: AffinityInfo): void
  /** Called for every event. */
  heard?(): void
}

/** Drawing each part would keep the phone busy. This interval still looks smooth. */
const FLUSH_MS = 40

/** Reads a reply to its end. Throws if it breaks off, even if a part of it was shown. */
export async function consumeReplyStream(
  events: AsyncIterable<ChatStreamEvent>,
  { startedAt, show, applyAffinity, heard }: ReplyWatcher,
): Promise<ChatMessage> {
  let text = ''
  let done: ChatStreamEvent | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const flush = () => {
    clearTimeout(timer)
    timer = undefined
    if (text) show(text)
  }
  try {
    for await (const event of events) {
      heard?.()
      if (event.type === 'delta' && event.content) {
        text += event.content
        timer ??= setTimeout(flush, FLUSH_MS)
      } else if (event.type === 'done') {
        done = event
        if (event.affinity) applyAffinity(event.affinity)
      } else if (event.type === 'error') {
        throw failureOfEvent(event, text)
      }
    }
    flush()
  } catch (error) {
    // After the "done" event the reply is complete, even if the connection breaks.
    if (!done) throw error
    flush()
  } finally {
    clearTimeout(timer)
  }
  if (!done || !text.trim()) throw new UnclearAnswerError('回复流意外中断，请重试')
  return makeMessage({
    id: done.replyId?.trim() || `ai_${startedAt}`,
    role: 'ai',
    content: text,
    reasoning: done.reasoningContent?.trim() ?? '',
    hasVoice: done.hasVoice ?? false,
  })
}
