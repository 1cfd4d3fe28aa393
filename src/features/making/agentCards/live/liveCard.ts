import { readClearBool } from '@/core/fields'
import { type JsonObject, parseWhole, readInt, readPositiveInt, readRawText } from '@/core/json'
import { countGraphemes } from '@/ui/text/graphemes'
import {
  type CardFace,
  type CardFault,
  cardFaceToJson,
  checkCardFace,
  faultIn,
  NEW_FACE,
  readCardFace,
} from '../editor/cardFace'

/** What the streamer of a live room may do. The owner pays energy each time. */
export interface LiveRoomSettings {
  readonly autoWarmup: boolean
  readonly likeReply: boolean
  readonly acceptGifts: boolean
  /** The energy that the owner pays each time the streamer speaks. */
  readonly segmentEnergyCost: number
}

/** A live room with an AI streamer. */
export interface LiveCard extends CardFace, LiveRoomSettings {
  readonly topic: string
  readonly setting: string
  readonly openingRemarks: string
  readonly allowLuckyBag: boolean
  /** The maximum for one lucky bag in copper coins, as the user has typed it. */
  readonly luckyBagMax: string
}

export const NEW_LIVE_CARD: LiveCard = {
  ...NEW_FACE,
  topic: '',
  setting: '',
  openingRemarks: '',
  allowLuckyBag: false,
  luckyBagMax: '0',
  autoWarmup: true,
  likeReply: false,
  acceptGifts: true,
  segmentEnergyCost: 3,
}

const readYesOrNo = (value: unknown, fallback: boolean): boolean => {
  const text = readRawText(value).trim().toLowerCase()
  return text === 'yes' ? true : text === 'no' ? false : (readClearBool(value) ?? fallback)
}

export const readLiveRoomSettings = (data: JsonObject): LiveRoomSettings => ({
  autoWarmup: readYesOrNo(data.auto_warmup, true),
  likeReply: readYesOrNo(data.like_reply, false),
  acceptGifts: readYesOrNo(data.accept_gifts, true),
  segmentEnergyCost: readPositiveInt(data.segment_energy_cost, 3),
})

export const readLiveCard = (data: JsonObject): LiveCard => ({
  ...readCardFace(data),
  ...readLiveRoomSettings(data),
  topic: readRawText(data.live_topic),
  setting: readRawText(data.setting),
  openingRemarks: readRawText(data.opening_remarks),
  allowLuckyBag: data.allow_ai_lucky_bag === true,
  luckyBagMax: String(readInt(data.lucky_bag_max_coins)),
})

export const liveCardToJson = (card: LiveCard, agentId: string) => ({
  ...cardFaceToJson(card, agentId),
  setting: card.setting.trim(),
  opening_remarks: card.openingRemarks.trim(),
  live_topic: card.topic.trim(),
  allow_ai_lucky_bag: card.allowLuckyBag,
  lucky_bag_max_coins: card.allowLuckyBag ? readInt(card.luckyBagMax) : 0,
  auto_warmup: card.autoWarmup,
  like_reply: card.likeReply,
  accept_gifts: card.acceptGifts,
})

export const MOST_BAG_COINS = 100_000

export function checkLiveCard(card: LiveCard): CardFault | undefined {
  const fault = checkCardFace(card, { noAvatar: '请上传主播形象', noName: '请填写主播名字' })
  if (fault) return fault
  if (countGraphemes(card.setting.trim()) < 10) return faultIn('主播', '主播设定至少写 10 个字')
  if (!card.openingRemarks.trim()) return faultIn('主播', '请填写开播欢迎语')
  if (!card.allowLuckyBag) return undefined
  const most = parseWhole(card.luckyBagMax || '0')
  if (most === undefined) return faultIn('福袋', '每次福袋上限要填整数')
  if (most <= 0) return faultIn('福袋', '允许发福袋时，请设置每次福袋上限铜币（大于 0）')
  return most > MOST_BAG_COINS ? faultIn('福袋', '每次福袋上限不能超过 100000 铜币') : undefined
}

/** Switches lucky bags on or off. If there is no limit yet, switching them on sets one. */
export const allowLuckyBags = (card: LiveCard, allowLuckyBag: boolean): LiveCard => ({
  ...card,
  allowLuckyBag,
  luckyBagMax: allowLuckyBag && (parseWhole(card.luckyBagMax) ?? 0) < 1 ? '500' : card.luckyBagMax,
})
