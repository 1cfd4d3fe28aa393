import { textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { isUnderWay, type OutboxEntry } from '@/shared/outbox'
import type { MicroChatMessage } from './records/message'
import { awaitsNetwork } from './repeats'

/*
 * The same message twice: the outbox has an entry of what was sent from here, and the service a message with an id of its
 * own. This tells how the one looks, and which of the others it is.
 */

function sendStatusOf(entry: OutboxEntry, isDelivered: boolean): string {
  if (isUnderWay(entry)) return isDelivered ? 'DELIVERED' : 'SENDING'
  return awaitsNetwork(entry) ? 'WAITING' : 'FAILED'
}

/** What the bubble has besides its words while it is on its way, such as a sticker: in `details.shown`. */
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

/** Words that belong to the user again stand in the input alone. A gift shows once it has arrived, and a poke that went wrong was none. */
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
 * Where the user's own message stands in a list of the service. Groups and gifts don't tell request ids: there it is one that says
 * the same behind the newest message that was known when it was sent.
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

/** When and behind what something is sent. */
export const placeNow = (messages: readonly MicroChatMessage[]) => ({
  after: messages.at(-1)?.id ?? '',
  sentAt: serviceTime(),
})

/** The service's answer to `entry`: the user's own message as the service has it, and the replies. `newest` was there before. */
export function completeTurn(
  turn: readonly MicroChatMessage[],
  entry: OutboxEntry,
  newest: MicroChatMessage | undefined,
): readonly MicroChatMessage[] {
  const own = turn.filter(({ isMine }) => isMine).map((one) => ({ ...one, sendStatus: one.sendStatus ?? 'SUCCESS' }))
  // by the service's clock: the phone's may be wrong, and put it among what was said before
  const createTime = (turn[0] ?? newest)?.createTime ?? entry.at
  if (own.length === 0) own.push({ ...bubbleOf(entry, true), sendStatus: 'SUCCESS', createTime })
  return [...own, ...turn.filter(({ isMine }) => !isMine)]
}
