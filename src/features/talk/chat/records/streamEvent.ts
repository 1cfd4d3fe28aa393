/*
 * Turns one event of a streamed reply into typed fields, accepting two spellings for some of them,
 * and tells whether an error event means that nothing was charged. `failureOfEvent` uses that
 * answer to choose the error.
 */
import { readClearBool } from '@/core/fields'
import { type JsonObject, readOptionalRawText } from '@/core/json'
import { type AffinityInfo, affinityFromPayload } from './affinity'
import { either } from './reading'

/** An event of a streamed reply. */
export interface ChatStreamEvent {
  /** "delta", "done" or "error". Unknown types are ignored. */
  readonly type: string
  readonly content?: string
  readonly reasoningContent?: string
  readonly replyId?: string
  readonly hasVoice?: boolean
  /**
   * Kept as text because it can be a word or a number. `failureOfEvent` converts it where an
   * `ApiException` needs a number.
   */
  readonly code?: string
  readonly message?: string
  readonly affinity?: AffinityInfo
}

/**
 * `eventName` counts only if the object has no `type` of its own.
 */
export function parseChatStreamEvent(object: JsonObject, eventName: string): ChatStreamEvent {
  return {
    type: readOptionalRawText(object.type) ?? eventName,
    content: readOptionalRawText(object.content),
    reasoningContent: readOptionalRawText(either(object, 'reasoningContent', 'reasoning_content')),
    replyId: readOptionalRawText(either(object, 'replyId', 'reply_id')),
    hasVoice: readClearBool(either(object, 'hasVoice', 'has_voice')),
    code: readOptionalRawText(object.code),
    message: readOptionalRawText(object.message),
    affinity: affinityFromPayload(object.affinity),
  }
}

/**
 * A match makes `failureOfEvent` return a `StreamInterruptedError`, which carries the partial
 * text.
 */
const NOT_CHARGED = ['LONG_REPLY_INCOMPLETE_NOT_CHARGED', 'REPLY_GENERATION_FAILED_NOT_CHARGED']

/** The reply broke off and wasn't charged. The text so far is kept. */
export const isNotChargedFailure = ({ type, code = '' }: ChatStreamEvent): boolean =>
  type === 'error' && NOT_CHARGED.includes(code)
