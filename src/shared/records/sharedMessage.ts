import { pickMessageTextOr } from '@/core/fields'
import { type JsonObject, readObjectList } from '@/core/json'

/** One message of a chat or story that a user shares as a record. */
export interface SharedMessage {
  readonly id: string
  readonly senderType: string
  readonly senderName: string
  readonly senderAvatarUrl: string
  readonly content: string
  readonly messageType: string
  readonly createTime: string
}

/** Used if a message has no sender's name. Pages that know the name show that instead. */
export const UNNAMED_SENDER = '聊天对象'

export function parseSharedMessage(map: JsonObject): SharedMessage {
  const avatarKeys = ['senderAvatarUrl', 'sender_avatar_url', 'avatarUrl', 'avatar_url']
  return {
    id: pickMessageTextOr(map, ['id', 'message_id'], ''),
    senderType: pickMessageTextOr(map, ['senderType', 'sender_type'], 'AGENT'),
    senderName: pickMessageTextOr(map, ['senderName', 'sender_name'], UNNAMED_SENDER),
    senderAvatarUrl: pickMessageTextOr(map, avatarKeys, ''),
    content: pickMessageTextOr(map, ['content', 'text'], ''),
    messageType: pickMessageTextOr(map, ['messageType', 'message_type'], 'TEXT'),
    createTime: pickMessageTextOr(map, ['createTime', 'create_time'], ''),
  }
}

/** The service stores exactly these keys, in this order. */
export const sharedMessageToJson = (message: SharedMessage): Record<keyof SharedMessage, string> => ({
  id: message.id,
  senderType: message.senderType,
  senderName: message.senderName,
  senderAvatarUrl: message.senderAvatarUrl,
  content: message.content,
  messageType: message.messageType,
  createTime: message.createTime,
})

export const hasMessageContent = (message: SharedMessage): boolean => message.content.trim() !== ''

export const readSharedMessages = (value: unknown): SharedMessage[] =>
  readObjectList(value, parseSharedMessage).filter(hasMessageContent)
