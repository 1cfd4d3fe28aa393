import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseTime, readInt, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { formatExportTime } from '@/shared/chatRecords'
import {
  isOwnMicroChatMessage,
  isSpokenMessage,
  microChatMessageText,
  microChatMessageType,
  storeMessageText,
} from '@/shared/records/microChatMessages'
import { lastMessagePreview } from '../list/lastMessagePreview'

/** A conversation that was put away, with the agent's memory of it. */
export interface ChatArchive {
  readonly id: string
  /** Empty when it has none. */
  readonly name: string
  readonly messageCount: number
  readonly createdAt: string
}

export const readArchive = (fields: JsonObject): ChatArchive => ({
  id: requireId(fields.id),
  name: pickTextOr(fields, ['name']),
  messageCount: readInt(fields.message_count),
  createdAt: textOf(fields.create_time),
})

export const archiveName = ({ name }: Pick<ChatArchive, 'name'>): string => name || '存档'

/** What is no time stays as it is. */
export function archiveTimeText(text: string): string {
  const time = parseTime(text.trim())
  return time ? formatExportTime(time) : text
}

export interface ArchivedMessage {
  readonly id: string
  /** As the service writes it: older messages are asked for with it. */
  readonly time: string
  readonly from: 'user' | 'agent' | 'nobody'
  readonly text: string
  readonly picture: { readonly src: string; readonly isSticker: boolean } | undefined
}

function readPicture(fields: JsonObject, type: string): ArchivedMessage['picture'] {
  const isSticker = type === 'STICKER'
  const keys = isSticker ? ['thumbnailUrl', 'imageUrl'] : ['url']
  const src = pickText(asJsonObject(isSticker ? fields.sticker : fields.image) ?? {}, keys)
  return src && (isSticker || type === 'IMAGE') ? { src, isSticker } : undefined
}

/** Cards are stored as records, which are not for reading. */
function noteText(fields: JsonObject, type: string): string {
  const content = textOf(fields.content)
  if (!content.trimStart().startsWith('{')) return microChatMessageText(fields)
  return type.startsWith('STORE_')
    ? storeMessageText({ content, messageType: type })
    : lastMessagePreview(type, content)
}

export function readArchivedMessage(fields: JsonObject): ArchivedMessage {
  const type = microChatMessageType(fields)
  const isSpoken = isSpokenMessage(type)
  const picture = readPicture(fields, type)
  const text = isSpoken ? microChatMessageText(fields) : noteText(fields, type)
  return {
    id: textOf(fields.id),
    time: textOf(fields.createTime ?? fields.create_time),
    from: !isSpoken ? 'nobody' : isOwnMicroChatMessage(fields) ? 'user' : 'agent',
    // beside the picture itself its name says nothing
    text: picture && (picture.isSticker || text === '[图片]') ? '' : text,
    picture,
  }
}
