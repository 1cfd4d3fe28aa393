import type { PhoneMessage } from '../world/phone'

/** Additional fields of a message in the messenger, such as its delay. */
export interface MessageManner {
  delayMs?: number
  hesitant?: boolean
  typoDraft?: string
  /** Replaces the usual status of the user's own messages, for example by "AGENT_BLOCKED". */
  status?: string
}

/** The ids of the requests with which messages were sent. */
export const requestIds = new WeakMap<PhoneMessage, string>()
export const manners = new WeakMap<PhoneMessage, MessageManner>()

/** Most cards are sent as JSON in place of the text. These types have fields of their own. */
const WITH_FIELDS = ['TRANSFER', 'TRANSFER_ACCEPTED', 'TRANSFER_RETURNED', 'IMAGE', 'STICKER']

function describeMessage(message: PhoneMessage, userId: string) {
  const { id, from, text, card, createdAt } = message
  const { type = 'TEXT', ...fields } = card ?? {}
  const isMe = from === userId
  const isRecord = text === '' && Object.keys(fields).length > 0 && !WITH_FIELDS.includes(type)
  return {
    id,
    isMe,
    messageType: type,
    content: isRecord ? JSON.stringify(fields) : text,
    createTime: createdAt,
    ...(isMe ? { status: 'SUCCESS', requestId: requestIds.get(message) } : { senderModelId: from }),
    ...(!isRecord && fields),
    ...manners.get(message),
  }
}

export const describeMessages = (messages: readonly PhoneMessage[], userId: string) =>
  messages.map((message) => describeMessage(message, userId))
