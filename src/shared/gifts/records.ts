import { parseTime } from '@/core/chinaTime'
import { asJsonObject, type JsonObject, readBool, readInt, readText, textOf } from '@/core/json'
import { UnclearAnswerError } from '@/shared/outbox'

/** A gift of the catalogue. */
export interface GiftItem {
  readonly giftCode: string
  readonly name: string
  /** The name of the gift's picture. */
  readonly assetKey: string
  /** In copper coins. */
  readonly price: number
}

/** A gift that a user has given to an agent. */
export interface GiftEvent {
  readonly id: string
  readonly agentId: string
  readonly giftName: string
  readonly giftAssetKey: string
  readonly message: string
  /** The agent's answer; empty while there is none. */
  readonly feedback: string
  readonly eventOrder: number
  readonly createdAt: Date
  readonly senderName: string
  readonly senderAvatarUrl: string
}

export interface GiftSendResult {
  readonly event: GiftEvent
  /** Whether the service had already carried out this request. Nothing was paid again then. */
  readonly alreadyProcessed: boolean
}

/** A gift that was sent, but not confirmed yet. */
export interface PendingGift {
  /** Identifies the gift in the chat. The payment has another id, which stays the same if it is repeated. */
  readonly requestId: string
  readonly gift: GiftItem
  readonly message: string
  readonly sentAt: Date
  /** The request. Its error can be shown to the user. */
  readonly sending: Promise<GiftSendResult>
}

/** Old gifts only have a price in energy, which is the same number. */
export function readGiftItem(object: JsonObject): GiftItem {
  const coins = readInt(object.coinPrice ?? object.coin_price)
  return {
    giftCode: readText(object.giftCode ?? object.gift_code),
    name: readText(object.name),
    assetKey: readText(object.assetKey ?? object.asset_key),
    price: coins > 0 ? coins : readInt(object.energyCost ?? object.energy_cost),
  }
}

export function readGiftEvent(object: JsonObject): GiftEvent {
  const text = (key: string, alias: string) => textOf(object[key] ?? object[alias])
  const createdAt = parseTime(text('createdAt', 'created_at')) ?? new Date()
  const order = readInt(object.eventOrder ?? object.event_order)
  return {
    id: textOf(object.id),
    agentId: text('modelId', 'model_id'),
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

export function readGiftSendResult(data: JsonObject): GiftSendResult {
  const event = asJsonObject(data.event)
  // the gift may have been paid, so this is no refusal
  if (!event) throw new UnclearAnswerError('赠礼结果缺少事件数据')
  return {
    event: readGiftEvent(event),
    alreadyProcessed: readBool(data.alreadyProcessed ?? data.already_processed, 'trimmed'),
  }
}
