import { asJsonObject, type JsonObject } from '@/core/json'
import { findList } from './findList'
import { type MicroChatMessage, readMicroChatMessage } from './message'

const LIST_KEYS = [
  'result',
  'data',
  'records',
  'list',
  'rows',
  'items',
  'messages',
  'messageList',
  'message_list',
  'chatMessages',
  'chat_messages',
]

/** Oldest first. Messages without a time come before all others. */
export const sortMessages = (messages: readonly MicroChatMessage[]): MicroChatMessage[] =>
  messages.toSorted((one, other) => (one.createTime ?? 0) - (other.createTime ?? 0))

/** Returns the messages as the service has sent them. Conversations read them with their `createMessageReader`. */
export const findMessageList = (answer: unknown): JsonObject[] =>
  findList(answer, LIST_KEYS)
    .map(asJsonObject)
    .filter((line) => line !== undefined)

export const readMicroChatMessages = (answer: unknown): MicroChatMessage[] =>
  sortMessages(findMessageList(answer).map(readMicroChatMessage))

/** Adds new messages. Known ones stay as they are. */
export function joinMessages(messages: readonly MicroChatMessage[], more: readonly MicroChatMessage[]) {
  const news = more.filter(({ id }) => !messages.some((known) => known.id === id))
  return news.length === 0 ? messages : sortMessages([...messages, ...news])
}

const TRANSFER_RESULTS: Readonly<Record<string, string>> = {
  TRANSFER_ACCEPTED: 'ACCEPTED',
  TRANSFER_RETURNED: 'RETURNED',
}

/** If the reply accepts or returns coins, updates the message with which they were sent. */
export function settleTransfer(
  messages: readonly MicroChatMessage[],
  reply: MicroChatMessage,
): readonly MicroChatMessage[] {
  const status = TRANSFER_RESULTS[reply.messageType]
  const id = reply.transfer?.id
  if (!status || !id) return messages
  return messages.map((message) =>
    message.transfer?.id === id ? { ...message, transfer: { ...message.transfer, status } } : message,
  )
}

/** Returns the old list if the new one contains the same records. */
export const keepSame = (
  known: readonly MicroChatMessage[],
  messages: readonly MicroChatMessage[],
): readonly MicroChatMessage[] =>
  messages.length === known.length && messages.every((message, index) => message === known[index]) ? known : messages
