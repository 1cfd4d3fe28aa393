import { readClearBool } from '@/core/fields'
import { type JsonObject, parseWhole, textOf } from '@/core/json'
import { type AffinityInfo, affinityFromPayload } from './affinity'
import { either, readOptionalText } from './reading'

/** One event of a reply that is being written. */
export interface ChatStreamEvent {
  /** "delta", "done" or "error"; others are for newer apps. */
  readonly type: string
  readonly content?: string
  readonly reasoningContent?: string
  readonly replyId?: string
  readonly hasVoice?: boolean
  readonly code?: string
  readonly message?: string
  readonly affinity?: AffinityInfo
}

const readOptionalFlag = (value: unknown): boolean | undefined =>
  typeof value === 'number' ? value !== 0 : readClearBool(value)

export function parseChatStreamEvent(object: JsonObject, eventName: string): ChatStreamEvent {
  return {
    type: readOptionalText(object.type) ?? eventName,
    content: readOptionalText(object.content),
    reasoningContent: readOptionalText(either(object, 'reasoningContent', 'reasoning_content')),
    replyId: readOptionalText(either(object, 'replyId', 'reply_id')),
    hasVoice: readOptionalFlag(either(object, 'hasVoice', 'has_voice')),
    code: readOptionalText(object.code),
    message: readOptionalText(object.message),
    affinity: affinityFromPayload(object.affinity),
  }
}

const NOT_CHARGED = ['LONG_REPLY_INCOMPLETE_NOT_CHARGED', 'REPLY_GENERATION_FAILED_NOT_CHARGED']

/** The reply broke off and cost nothing: what has come of it is worth keeping. */
export const isNotChargedFailure = ({ type, code = '' }: ChatStreamEvent): boolean =>
  type === 'error' && NOT_CHARGED.includes(code)

const DELISTED = 40071

export const isDelistedCode = (code: unknown): boolean => parseWhole(textOf(code)) === DELISTED
