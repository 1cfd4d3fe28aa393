import { pickMessageText, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { readPhoneTime } from '@/shared/phoneContacts'

/** The conversation with an agent by text messages. */
export interface SmsConversation {
  readonly id: string
  readonly name: string
  readonly phoneNumber: string
  readonly avatarUrl?: string
  readonly lastMessage: string
  readonly lastMessageTime?: Date
}

export interface SmsMessage {
  readonly id: string
  readonly isMine: boolean
  readonly content: string
  readonly time?: Date
}

const readParties = (item: JsonObject) => ({
  id: pickText(item, ['conversationId', 'conversation_id', 'id']),
  name: pickText(item, ['displayName', 'display_name', 'modelName', 'model_name']),
  phoneNumber: pickText(item, ['phoneNumber', 'phone_number']),
  avatarUrl: pickText(item, ['avatarUrl', 'avatar_url']),
})

export function readSmsConversation(item: JsonObject): SmsConversation {
  const { id, name = '', phoneNumber = '', avatarUrl } = readParties(item)
  return {
    id: requireId(id),
    name,
    phoneNumber,
    avatarUrl,
    lastMessage: pickMessageText(item, ['lastMessage', 'last_message']) ?? '',
    lastMessageTime: readPhoneTime(item, ['lastMessageTime', 'last_message_time']),
  }
}

export const readSmsMessage = (item: JsonObject): SmsMessage => ({
  id: requireId(pickText(item, ['id'])),
  isMine: pickTextOr(item, ['senderType', 'sender_type']).toUpperCase() === 'USER',
  content: pickMessageText(item, ['content']) ?? '',
  time: readPhoneTime(item, ['createTime', 'create_time']),
})

/** The answer to a sent message: the conversation, as far as the service describes it, and its new messages. */
export interface SmsExchange {
  readonly conversation: Partial<ReturnType<typeof readParties>>
  readonly messages: readonly SmsMessage[]
}

export function readSmsExchange(data: unknown): SmsExchange {
  const { conversation, messages } = asJsonObject(data) ?? {}
  return {
    conversation: readParties(asJsonObject(conversation) ?? {}),
    messages: readObjectList(messages, readSmsMessage),
  }
}

/** Searches the names, the numbers and the last messages. */
export function findConversations(all: readonly SmsConversation[], query: string): readonly SmsConversation[] {
  const wanted = query.trim().toLowerCase()
  return wanted
    ? all.filter((one) =>
        [one.name, one.phoneNumber, one.lastMessage].some((text) => text.toLowerCase().includes(wanted)),
      )
    : all
}
