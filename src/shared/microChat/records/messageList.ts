import { readObjectList } from '@/core/json'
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

/** Oldest first. What has no time stands in front; of the same time, each keeps its place. */
export const sortMessages = (messages: readonly MicroChatMessage[]): MicroChatMessage[] =>
  messages.toSorted((one, other) => (one.createTime ?? 0) - (other.createTime ?? 0))

export const readMicroChatMessages = (answer: unknown): MicroChatMessage[] =>
  sortMessages(readObjectList(findList(answer, LIST_KEYS), readMicroChatMessage))

/** What the list has already stays as it is. */
export function joinMessages(messages: readonly MicroChatMessage[], more: readonly MicroChatMessage[]) {
  const news = more.filter(({ id }) => !messages.some((known) => known.id === id))
  return news.length === 0 ? messages : sortMessages([...messages, ...news])
}

const TRANSFER_RESULTS: Readonly<Record<string, string>> = {
  TRANSFER_ACCEPTED: 'ACCEPTED',
  TRANSFER_RETURNED: 'RETURNED',
}

/** An agent that takes coins or sends them back changes the card on which they were sent. */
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

function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  const [fields, others] = [Object.entries(one), other as Record<string, unknown>]
  return fields.length === Object.keys(other).length && fields.every(([key, value]) => isSame(value, others[key]))
}

/**
 * The new list with the old one's records wherever nothing has changed, and the old list itself when that is all of it:
 * so that of a long chat which is loaded anew only what is new is drawn.
 */
export function keepKnown(
  known: readonly MicroChatMessage[],
  messages: readonly MicroChatMessage[],
): readonly MicroChatMessage[] {
  const byId = new Map(known.map((message) => [message.id, message]))
  const kept = messages.map((message) => {
    const old = byId.get(message.id)
    return old && isSame(old, message) ? old : message
  })
  return kept.length === known.length && kept.every((message, place) => message === known[place]) ? known : kept
}
