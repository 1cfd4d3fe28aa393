import { pickTextOr } from '@/core/fields'
import { type JsonObject, readInt, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { isOwnMicroChatMessage, readMicroChatMessage } from '@/shared/microChat/records/message'
import { isSpokenMessage } from '@/shared/microChat/records/messageKinds'
import { microChatMessageText } from '@/shared/microChat/records/messageWords'
import type { Sticker } from '@/shared/microChat/records/sticker'

/** An archived conversation with the agent's memories of it. */
export interface ChatArchive {
  readonly id: string
  /** Empty if the user hasn't given it a name. */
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

export interface ArchivedMessage {
  readonly id: string
  /** In the service's format, because it is sent back when older messages are requested. */
  readonly time: string
  readonly from: 'user' | 'agent' | 'nobody'
  /** Empty if the message is only a picture. */
  readonly text: string
  readonly sticker: Sticker | undefined
  readonly imageUrl: string | undefined
}

export function readArchivedMessage(fields: JsonObject): ArchivedMessage {
  const message = readMicroChatMessage(fields)
  const text = microChatMessageText(message)
  const { sticker, image } = message
  return {
    id: textOf(fields.id),
    time: textOf(fields.createTime ?? fields.create_time),
    from: !isSpokenMessage(message) ? 'nobody' : isOwnMicroChatMessage(fields) ? 'user' : 'agent',
    text: sticker || (image?.imageUrl && !image.caption) ? '' : text,
    sticker,
    imageUrl: image?.imageUrl,
  }
}
