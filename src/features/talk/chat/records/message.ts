import { parseTime } from '@/core/chinaTime'
import { readTruthy } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, parseWhole, readOptionalRawText, textOf } from '@/core/json'
import type { GiftEvent, GiftItem, PendingGift } from '@/shared/gifts'
import { either } from './reading'

export type ChatRole = 'user' | 'ai'

export type ChatMessageKind =
  | 'text'
  | 'gift'
  /** Sent by the user, not confirmed yet. */
  | 'giftPending'
  /** Arrived, but not answered yet. */
  | 'giftDelivered'
  | 'giftFailed'
  | 'commandPending'
  | 'commandResult'

/** The text that a command of the agent has produced. */
export interface CommandResult {
  readonly commandId: string
  readonly commandName: string
  readonly content: string
  readonly executedAt: Date
}

/** An item of the chat's timeline: a message, a gift or a command. */
export interface ChatMessage {
  /** Unique in the timeline. */
  readonly id: string
  readonly content: string
  /** What the model thought before it answered. Empty if that isn't known. */
  readonly reasoning: string
  readonly role: ChatRole
  readonly createdAt: Date
  /** The reply is still being written. `content` contains the text so far. */
  readonly typing: boolean
  readonly hasVoice: boolean
  readonly voiceUrl?: string
  /** Still visible, but not part of the context that is sent to the model. */
  readonly hasReset: boolean
  /** The reply broke off, so `content` is only its beginning. */
  readonly incomplete: boolean
  /** A failed message of the user that can be sent again. */
  readonly isUnsent?: boolean
  /** Why there is no complete reply. It is shown below the item, with a button to try again. */
  readonly failure?: string
  /** The service's order of items with the same time. 0 for items that the app has made. */
  readonly sequence: number
  readonly kind: ChatMessageKind
  readonly giftEvent?: GiftEvent
  readonly giftItem?: GiftItem
  readonly giftNote: string
  readonly messageType: number
  readonly contentUrl?: string
  readonly commandResult?: CommandResult
}

type MessageFields = Pick<ChatMessage, 'id' | 'role'> & Partial<ChatMessage>

export const makeMessage = (fields: MessageFields): ChatMessage => ({
  content: '',
  reasoning: '',
  createdAt: new Date(),
  typing: false,
  hasVoice: false,
  hasReset: false,
  incomplete: false,
  sequence: 0,
  kind: 'text',
  giftNote: '',
  messageType: 0,
  ...fields,
})

const readTime = ({ created_at }: JsonObject) =>
  isAbsent(created_at) ? new Date() : parseTime(textOf(created_at).trim())

const readOrder = ({ order }: JsonObject) => parseWhole(textOf(order)) ?? 0

/** Reads a page of the history. A message without a readable time gets that of the one before it. */
export function parseHistory(objects: readonly JsonObject[]): ChatMessage[] {
  const inOrder = [...objects].sort((a, b) => readOrder(a) - readOrder(b))
  let time = inOrder.map(readTime).find((known) => known !== undefined) ?? new Date(0)
  return inOrder.map((object) => {
    time = readTime(object) ?? time
    return parseHistoryMessage(object, time)
  })
}

export function parseHistoryMessage(object: JsonObject, time = readTime(object) ?? new Date(0)): ChatMessage {
  const id = readOptionalRawText(either(object, 'id', 'replyId'))
  return makeMessage({
    id: id ?? `msg_${Math.round((performance.timeOrigin + performance.now()) * 1000)}`,
    content: textOf(object.content),
    reasoning: textOf(either(object, 'reasoning_content', 'reasoningContent')),
    role: object.role === 'assistant' ? 'ai' : 'user',
    createdAt: time,
    hasVoice: readTruthy(object.has_voice),
    voiceUrl: readOptionalRawText(object.voice_url),
    hasReset: readTruthy(object.has_reset),
    sequence: readOrder(object),
    messageType: parseWhole(textOf(either(object, 'type', 'message_type'))) ?? 0,
    contentUrl: readOptionalRawText(either(object, 'content_url', 'contentUrl')),
  })
}

/** Reads a reply that wasn't streamed. `startedAt` is used for its id if the service doesn't send one. */
export function parseChatReply(data: unknown, startedAt: number): ChatMessage {
  const source = Array.isArray(data) && data.length > 0 ? data[0] : data
  const object = asJsonObject(source)
  const ownId = `ai_${startedAt}`
  if (!object) return makeMessage({ id: ownId, role: 'ai', content: textOf(source) })
  return makeMessage({
    id: readOptionalRawText(either(object, 'replyId', 'reply_id')) ?? ownId,
    role: 'ai',
    content: textOf(object.content),
    reasoning: textOf(either(object, 'reasoningContent', 'reasoning_content')),
    hasVoice: readTruthy(either(object, 'has_voice', 'hasVoice')),
    voiceUrl: readOptionalRawText(object.voice_url),
    hasReset: readTruthy(either(object, 'has_reset', 'hasReset')),
  })
}

export const parseCommandResult = (object: JsonObject): CommandResult => ({
  commandId: textOf(object.command_id),
  commandName: textOf(object.command_name),
  content: textOf(object.content),
  executedAt: parseTime(textOf(object.executed_at).trim()) ?? new Date(),
})

export const commandResultMessage = (commandResult: CommandResult): ChatMessage =>
  makeMessage({
    // with milliseconds, so that two results of the same second are two items
    id: `command_${commandResult.commandId}_${commandResult.executedAt.getTime()}`,
    role: 'ai',
    content: commandResult.content,
    createdAt: commandResult.executedAt,
    hasReset: true,
    kind: 'commandResult',
    commandResult,
  })

const giftMessageId = ({ id }: GiftEvent) => `gift_${id}`

export const messageFromGiftEvent = (event: GiftEvent): ChatMessage =>
  makeMessage({
    id: giftMessageId(event),
    role: 'user',
    createdAt: event.createdAt,
    sequence: event.eventOrder,
    hasReset: true,
    kind: 'gift',
    giftEvent: event,
  })

export const pendingGiftMessage = ({ requestId, gift, message, sentAt }: Omit<PendingGift, 'sending'>): ChatMessage =>
  makeMessage({
    id: `gift_pending_${requestId}`,
    role: 'user',
    createdAt: sentAt,
    hasReset: true,
    kind: 'giftPending',
    giftItem: gift,
    giftNote: message,
  })

const settledGift = (pending: ChatMessage, kind: ChatMessageKind, content: string): ChatMessage => {
  const { id, role, createdAt, giftItem, giftNote } = pending
  return makeMessage({ id, role, createdAt, giftItem, giftNote, content, hasReset: true, kind })
}

/** Gets the id that the gift has in the history, so that the next reload replaces it. */
export const giftDeliveredMessage = (pending: ChatMessage, giftEvent: GiftEvent): ChatMessage => ({
  ...settledGift(pending, 'giftDelivered', '礼物已送达，智能体回应稍后会出现在聊天中'),
  id: giftMessageId(giftEvent),
  giftEvent,
})

export const giftFailedMessage = (pending: ChatMessage, reason: string): ChatMessage =>
  settledGift(pending, 'giftFailed', reason)
