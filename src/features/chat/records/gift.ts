import { type JsonObject, parseTime, textOf } from '@/core/json'
import { either, readAnyInt } from './reading'

/** A gift that the user has given to the agent. */
export interface ChatGiftEvent {
  readonly id: string
  readonly modelId: string
  readonly giftName: string
  /** Which picture of the gift to show. */
  readonly giftAssetKey: string
  readonly message: string
  /** The agent's answer; empty while there is none. */
  readonly feedback: string
  readonly eventOrder: number
  readonly createdAt: Date
  readonly senderName: string
  readonly senderAvatarUrl: string
}

/** What the chat needs to know of a gift of the catalogue. */
export interface ChatGift {
  readonly giftCode: string
  readonly name: string
  readonly assetKey: string
}

/** A gift on its way: the service has not confirmed it yet. */
export interface PendingGift {
  readonly requestId: string
  readonly gift: ChatGift
  readonly message: string
  readonly sentAt: Date
}

export function parseChatGiftEvent(object: JsonObject): ChatGiftEvent {
  const text = (key: string, alias: string) => textOf(either(object, key, alias))
  const createdAt = parseTime(text('createdAt', 'created_at').replace(' ', 'T')) ?? new Date()
  const order = readAnyInt(either(object, 'eventOrder', 'event_order')) ?? 0
  return {
    id: textOf(object.id),
    modelId: text('modelId', 'model_id'),
    giftName: text('giftName', 'gift_name'),
    giftAssetKey: text('giftAssetKey', 'gift_asset_key'),
    message: text('message', 'user_message'),
    feedback: text('feedback', 'agent_feedback'),
    eventOrder: order < 1 ? createdAt.getTime() : order,
    createdAt,
    senderName: text('senderName', 'sender_name'),
    senderAvatarUrl: text('senderAvatarUrl', 'sender_avatar_url'),
  }
}
