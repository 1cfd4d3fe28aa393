import { textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { isUnderWay, type OutboxEntry } from '@/shared/outbox'
import type { MicroChatMessage } from './records/message'
import { awaitsNetwork } from './repeats'

/*
 * A sent message exists twice: as an entry of the outbox, and as a message at the service with another id. This file
 * draws an entry as a message, and finds the service's message for an entry.
 */

function sendStatusOf(entry: OutboxEntry, isDelivered: boolean): string {
  if (isUnderWay(entry)) return isDelivered ? 'DELIVERED' : 'SENDING'
  return awaitsNetwork(entry) ? 'WAITING' : 'FAILED'
}

/** The message that shows an entry. `details.shown` contains further content, such as a sticker. */
export const bubbleOf = (entry: OutboxEntry, isDelivered: boolean): MicroChatMessage => ({
  isSystemLike: false,
  content: entry.text,
  ...(entry.details.shown as Partial<MicroChatMessage> | undefined),
  id: entry.id,
  requestId: requestIdOf(entry),
  isMine: true,
  messageType: textOf(entry.details.messageType),
  sendStatus: sendStatusOf(entry, isDelivered),
  createTime: entry.at,
  hesitant: false,
})

/** Whether an entry is visible. Texts that were given back aren't, nor gifts that haven't arrived and failed pokes. */
export function hasBubble(entry: OutboxEntry): boolean {
  const { text, state, details } = entry
  if (text) return state !== 'refused' && state !== 'returned'
  return details.messageType !== 'STORE_GIFT' && (details.messageType !== 'POKE' || isUnderWay(entry))
}

const ID_BEGINNINGS: Readonly<Record<string, string>> = {
  STICKER: 'sticker_',
  ROMANCE_REQUEST: 'rom_',
  STORE_GIFT: 'gift_',
}

export const requestIdOf = ({ id, details }: OutboxEntry): string =>
  (ID_BEGINNINGS[textOf(details.messageType)] ?? '') + id

export const giftKey = (productId: string, note: string) => `gift ${productId} ${note}`

function isSame({ text, key }: OutboxEntry, { content, messageType, storeCard }: MicroChatMessage): boolean {
  if (text) return content.trim() === text
  return messageType === 'STORE_GIFT' && !!storeCard && key === giftKey(storeCard.productId, storeCard.buyerNote.trim())
}

/**
 * Finds the message of an entry among those of the service; -1 if it isn't there. Groups and gifts have no request ids:
 * there it is the one with the same content after the newest message that was known when it was sent.
 */
export function findOwnMessage(messages: readonly MicroChatMessage[], entry: OutboxEntry): number {
  const id = requestIdOf(entry)
  const known = messages.findIndex(({ requestId }) => requestId === id)
  if (known >= 0) return known
  const after = messages.findIndex((message) => message.id === textOf(entry.details.after))
  return messages.findIndex(
    (message, index) =>
      message.isMine &&
      !message.requestId &&
      isSame(entry, message) &&
      (after >= 0 ? index > after : (message.createTime ?? 0) > Number(entry.details.sentAt) - CLOCK_ERROR_MS),
  )
}

/** Notes the time and the newest message when something is sent. */
export const placeNow = (messages: readonly MicroChatMessage[]) => ({
  after: messages.at(-1)?.id ?? '',
  sentAt: serviceTime(),
})

/** Completes the answer to `entry` with the user's own message. `newest` is the last message before it. */
export function completeTurn(
  turn: readonly MicroChatMessage[],
  entry: OutboxEntry,
  newest: MicroChatMessage | undefined,
): readonly MicroChatMessage[] {
  const own = turn.filter(({ isMine }) => isMine).map((one) => ({ ...one, sendStatus: one.sendStatus ?? 'SUCCESS' }))
  // with the service's time, because a wrong clock could put it between older messages
  const createTime = (turn[0] ?? newest)?.createTime ?? entry.at
  if (own.length === 0) own.push({ ...bubbleOf(entry, true), sendStatus: 'SUCCESS', createTime })
  return [...own, ...turn.filter(({ isMine }) => !isMine)]
}
