import { isAbsent, type JsonObject, parseWhole, textOf } from '@/core/json'
import { type AffinityInfo, affinityFromPayload } from './affinity'
import { either } from './reading'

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

const optionalText = (value: unknown) => (isAbsent(value) ? undefined : textOf(value))

function readOptionalFlag(value: unknown): boolean | undefined {
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return value !== 0
  const word = typeof value === 'string' ? value.trim().toLowerCase() : ''
  if (word === 'true' || word === '1') return true
  return word === 'false' || word === '0' ? false : undefined
}

export function parseChatStreamEvent(object: JsonObject, eventName: string): ChatStreamEvent {
  return {
    type: optionalText(object.type) ?? eventName,
    content: optionalText(object.content),
    reasoningContent: optionalText(either(object, 'reasoningContent', 'reasoning_content')),
    replyId: optionalText(either(object, 'replyId', 'reply_id')),
    hasVoice: readOptionalFlag(either(object, 'hasVoice', 'has_voice')),
    code: optionalText(object.code),
    message: optionalText(object.message),
    affinity: affinityFromPayload(object.affinity),
  }
}

const NOT_CHARGED = ['LONG_REPLY_INCOMPLETE_NOT_CHARGED', 'REPLY_GENERATION_FAILED_NOT_CHARGED']

/** The reply broke off and cost nothing: what has come of it is worth keeping. */
export const isNotChargedFailure = ({ type, code = '' }: ChatStreamEvent): boolean =>
  type === 'error' && NOT_CHARGED.includes(code)

const DELISTED = 40071

export const isDelistedCode = (code: unknown): boolean => parseWhole(textOf(code)) === DELISTED
