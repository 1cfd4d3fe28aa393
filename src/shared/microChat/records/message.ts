import { isOwnMessage, pickInt, pickMessageTextOr, pickText, pickTextOr, readMessageTime } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson, readOptionalRawText, readText } from '@/core/json'
import { parseStoreCardPayload, type StoreCardPayload } from '@/shared/records/storeCards'
import { nextMicros } from '../nextMicros'
import { hasStickerImage, parseSticker, type Sticker } from './sticker'

export interface MessageImage {
  readonly imageUrl: string | undefined
  readonly caption: string | undefined
  /** The text that the service has recognized in the picture. */
  readonly ocrText: string | undefined
  readonly analysisStatus: string | undefined
}

export interface MessageTransfer {
  readonly id: string | undefined
  readonly amount: number | undefined
  readonly remark: string | undefined
  /** Usually "WAITING", "ACCEPTED" or "RETURNED". */
  readonly status: string | undefined
  readonly fromType: string | undefined
  readonly toType: string | undefined
}

export interface MessageRomance {
  /** Usually "PENDING", "ACCEPTED" or "REJECTED". */
  readonly state: string
  readonly title: string | undefined
  readonly reply: string | undefined
}

export interface MessageSpark {
  /** For example "LEVEL_UP" or "EXTINGUISHED". */
  readonly eventType: string
  readonly level: number | undefined
}

/** A message in the messenger, from a chat with an agent or a group. */
export interface MicroChatMessage {
  readonly id: string
  /** The text of the message, whatever its kind. */
  readonly content: string
  readonly isMine: boolean
  /** "TEXT" or one of about twenty other kinds, in capitals. */
  readonly messageType: string
  /** Whether it is shown as a line in the middle instead of a bubble. */
  readonly isSystemLike: boolean
  /** Milliseconds since 1970. */
  readonly createTime: number | undefined
  /** The time as a text. It is shown above the message, or alone if there is no other content (`isTimeLine`). */
  readonly timeTip?: string
  readonly quoteText?: string

  /** The sender's fields are only set for agents. Missing ones are known from the conversation. */
  readonly senderId?: string
  readonly senderName?: string
  readonly senderAvatarUrl?: string
  /** The pause before this reply is shown. */
  readonly delayMs?: number
  /** Whether the agent stops typing for a moment before this reply. */
  readonly hesitant: boolean
  /** A version with a typo. The agent first "sends" this and recalls it. */
  readonly typoDraft?: string

  /** Only set for the user's own messages. */
  readonly sendStatus?: string
  /** Only set for the user's own messages, and not in groups. */
  readonly requestId?: string

  readonly stickerId?: string
  /** The key of an old emoji. */
  readonly stickerKey?: string
  readonly sticker?: Sticker
  readonly image?: MessageImage
  readonly transfer?: MessageTransfer
  /** A gift from the phone's shop, or a request to pay for one. */
  readonly storeCard?: StoreCardPayload
  readonly romance?: MessageRomance
  readonly spark?: MessageSpark
}

const SYSTEM_KINDS = ['SYSTEM', 'TIP', 'POKE', 'SPARK_EVENT']
const CHECK_IN_STYLES: Readonly<Record<string, string>> = {
  PLAYFUL: '撒娇问问',
  撒娇问问: '撒娇问问',
  DIRECT: '认真问问',
  认真问问: '认真问问',
}

export const isRomanceKind = (messageType: string): boolean => messageType.startsWith('ROMANCE_')

function readRecord(content: string): JsonObject {
  try {
    return asJsonObject(parseJson(content)) ?? {}
  } catch {
    return {}
  }
}

/** For several kinds, the service sends JSON instead of a text. */
function readContent(messageType: string, raw: string): Partial<MicroChatMessage> & { content: string } {
  if (messageType === 'STORE_GIFT' || messageType === 'STORE_PAYMENT_REQUEST') {
    const isRequest = messageType === 'STORE_PAYMENT_REQUEST'
    const storeCard = parseStoreCardPayload(raw, isRequest)
    const name = pickText(readRecord(raw), ['productName'])
    if (!name) return { content: raw, storeCard }
    const { recipientName } = storeCard
    const content = isRequest
      ? `请对方代付“${name}”给${recipientName || '智能体好友'}`
      : `你把“${name}”买给了${recipientName || '对方'}`
    return { content, storeCard }
  }
  if (messageType === 'SPARK_EVENT') {
    const record = readRecord(raw)
    const eventType = pickTextOr(record, ['eventType']).toUpperCase()
    return { content: pickText(record, ['text']) ?? raw, spark: { eventType, level: pickInt(record, ['level']) } }
  }
  if (isRomanceKind(messageType)) {
    const record = readRecord(raw)
    const [title, reply] = [pickText(record, ['title']), pickText(record, ['reply'])]
    const state = pickText(record, ['state'])?.toUpperCase() ?? messageType.replace('ROMANCE_', '')
    return { content: reply ?? title ?? raw, romance: { state, title, reply } }
  }
  if (messageType === 'CHECK_IN_REQUEST') return { content: CHECK_IN_STYLES[raw.trim().toUpperCase()] ?? '轻轻问问' }
  return { content: raw }
}

const isUsable = (sticker: Sticker) => sticker.id !== '' && hasStickerImage(sticker)

/** Older messages have separate fields for the sticker's data. */
function readSticker(fields: JsonObject, id: string | undefined): Sticker | undefined {
  const record = asJsonObject(fields.sticker)
  const sticker = record && parseSticker(record)
  if (sticker && isUsable(sticker)) return sticker
  const older = parseSticker({
    id,
    name: pickText(fields, ['stickerName', 'sticker_name']),
    imageUrl: pickText(fields, ['stickerImageUrl', 'sticker_image_url']),
    thumbnailUrl: pickText(fields, ['stickerThumbnailUrl', 'sticker_thumbnail_url']),
    mediaType: pickText(fields, ['stickerMediaType', 'sticker_media_type']),
    description: pickText(fields, ['stickerDescription', 'sticker_description']),
    tags: pickText(fields, ['stickerTags', 'sticker_tags']),
    sourceType: pickText(fields, ['stickerSourceType', 'sticker_source_type']),
  })
  return isUsable(older) ? older : undefined
}

function readImage(fields: JsonObject): MessageImage {
  const inner = asJsonObject(fields.image) ?? {}
  return {
    imageUrl: pickText(inner, ['url', 'imageUrl', 'image_url']) ?? pickText(fields, ['imageUrl', 'image_url']),
    caption: pickText(inner, ['caption']) ?? pickText(fields, ['imageCaption', 'image_caption']),
    ocrText: pickText(inner, ['ocrText', 'ocr_text']) ?? pickText(fields, ['imageOcrText', 'image_ocr_text']),
    analysisStatus:
      pickText(inner, ['analysisStatus', 'analysis_status']) ??
      pickText(fields, ['imageAnalysisStatus', 'image_analysis_status']),
  }
}

const AMOUNT_KEYS = ['amount', 'transferAmount', 'transfer_amount']

function readAmount(fields: JsonObject): number | undefined {
  for (const key of AMOUNT_KEYS) {
    const text = readText(fields[key])
    if (text && Number.isFinite(Number(text))) return Number(text)
  }
  return undefined
}

const readTransfer = (fields: JsonObject): MessageTransfer => ({
  id: pickText(fields, ['transferId', 'transfer_id']),
  amount: readAmount(fields),
  remark: pickText(fields, ['remark', 'transferRemark', 'transfer_remark']),
  status: pickText(fields, ['transferStatus', 'transfer_status']),
  fromType: pickText(fields, ['transferFromType', 'transfer_from_type']),
  toType: pickText(fields, ['transferToType', 'transfer_to_type']),
})

const STICKER_IDS = ['stickerId', 'sticker_id']
const EMOJI_KEYS = ['stickerKey', 'sticker_key', 'emojiKey', 'emoji_key']
const STICKER_KEYS = ['sticker', ...STICKER_IDS, ...EMOJI_KEYS]

/** Reads what only some kinds contain. Texts skip this, because a long chat has thousands of them. */
function readExtras(fields: JsonObject, messageType: string): Partial<MicroChatMessage> {
  if (messageType === 'TEXT' && !STICKER_KEYS.some((key) => key in fields)) return {}
  const id = pickText(fields, STICKER_IDS)
  const sticker = readSticker(fields, id)
  return {
    stickerId: id ?? sticker?.id,
    stickerKey: pickText(fields, EMOJI_KEYS),
    sticker,
    image: messageType === 'IMAGE' ? readImage(fields) : undefined,
    transfer: messageType.startsWith('TRANSFER') ? readTransfer(fields) : undefined,
  }
}

const SENDER_NAMES = ['sender_name', 'senderName', 'name', 'model_name', 'modelName', 'friend_name', 'friendName']
const SENDER_AVATARS = [
  'sender_avatar',
  'senderAvatar',
  'senderAvatarUrl',
  'sender_avatar_url',
  'avatar_url',
  'avatarUrl',
  'avatar',
  'head_url',
  'headUrl',
]
const SENDER_IDS = ['senderModelId', 'sender_model_id', 'senderId', 'sender_id', 'modelId', 'model_id']
const STATUS_KEYS = ['status', 'send_status', 'sendStatus', 'read_status', 'readStatus']

const TIME_TIP_KEYS = ['time_tip', 'timeTip', 'time_text', 'timeText']

/** For archives, which only count a message as the user's own if it clearly says so. */
export function isOwnMicroChatMessage(fields: JsonObject): boolean {
  const value = fields.isMe ?? fields.is_me
  return value === true || value === 1
}

/** Never throws. A message without an id gets a new one. */
export function readMicroChatMessage(fields: JsonObject): MicroChatMessage {
  const messageType = pickTextOr(
    fields,
    ['messageType', 'message_type', 'msgType', 'msg_type', 'type'],
    'TEXT',
  ).toUpperCase()
  const id = pickText(fields, ['id', 'message_id', 'messageId', 'msg_id', 'msgId']) ?? String(nextMicros())
  const createTime = readMessageTime(fields)
  if (messageType === 'TIME' || messageType === 'TIME_TIP')
    return {
      id,
      content: '',
      isMine: false,
      messageType: 'SYSTEM',
      isSystemLike: false,
      createTime,
      hesitant: false,
      timeTip: pickTextOr(fields, [...TIME_TIP_KEYS, 'text', 'content']),
    }
  const isMine = isOwnMessage(fields)
  const isSystemLike = SYSTEM_KINDS.includes(messageType)
  const sender = isMine
    ? {
        sendStatus: pickText(fields, STATUS_KEYS),
        requestId: pickText(fields, ['requestId', 'request_id']),
      }
    : {
        senderId: pickText(fields, SENDER_IDS),
        senderName: isSystemLike ? undefined : pickText(fields, SENDER_NAMES),
        senderAvatarUrl: pickText(fields, SENDER_AVATARS),
      }
  return {
    id,
    isMine,
    messageType,
    isSystemLike,
    createTime,
    timeTip: pickText(fields, TIME_TIP_KEYS),
    ...readContent(messageType, pickMessageTextOr(fields, ['text', 'content', 'message', 'msg', 'body'], '')),
    ...sender,
    ...readExtras(fields, messageType),
    delayMs: pickInt(fields, ['delayMs', 'delay_ms']),
    hesitant: fields.hesitant === true,
    typoDraft: readOptionalRawText(fields.typoDraft) || undefined,
    quoteText: readOptionalRawText(fields.quoteText ?? fields.quote_text) || undefined,
  }
}
