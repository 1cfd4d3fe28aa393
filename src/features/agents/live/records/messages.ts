import { type JsonObject, readInt, readObjectList, readRawText, readText } from '@/core/json'
import { readViewer, type Viewer } from './viewer'

/** A line in the list of comments. */
export interface LiveMessage {
  readonly id: string
  readonly content: string
  /** Missing if the room itself says it. */
  readonly sender?: Viewer
}

export const readLiveMessage = (data: JsonObject): LiveMessage => ({
  id: readText(data.id),
  content: readRawText(data.content),
  sender: readViewer(data, 'sender'),
})

/** Reads the comments from before the user entered. What the streamer said then is left out. */
export const readLatestMessages = (data: unknown): LiveMessage[] =>
  readObjectList(data, (item) => (item.kind === 'STREAMER' ? [] : [readLiveMessage(item)])).flat()

/** A sentence of the streamer. */
export interface LiveReply {
  readonly id: string
  readonly content: string
  readonly senderName: string
  readonly senderAvatar: string
}

export const readLiveReply = (data: JsonObject): LiveReply => ({
  id: readText(data.id),
  content: readRawText(data.content),
  senderName: readText(data.sender_name, '主播'),
  senderAvatar: readText(data.sender_avatar),
})

/** A gift from a viewer to the streamer. */
export interface LiveGift {
  readonly sender: Viewer
  readonly giftCode: string
  readonly giftName: string
  readonly assetKey: string
  readonly count: number
  /** It fills the screen for a moment. */
  readonly isBig: boolean
}

export const readLiveGift = (data: JsonObject): LiveGift => ({
  sender: readViewer(data, 'sender'),
  giftCode: readText(data.gift_code),
  giftName: readText(data.gift_name, '礼物'),
  assetKey: readText(data.gift_asset_key),
  count: readInt(data.count),
  isBig: data.big === true,
})
