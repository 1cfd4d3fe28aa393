import type { PhoneMessage } from '../world/phone'

/** What a message of the phone's messenger brings besides its words. */
export interface MessageManner {
  delayMs?: number
  hesitant?: boolean
  typoDraft?: string
  /** Of the user's own, unless it was read. */
  status?: string
}

/** Under which a message was sent. */
export const requestIds = new WeakMap<PhoneMessage, string>()
export const manners = new WeakMap<PhoneMessage, MessageManner>()

/** Most cards come as a record in place of the words; these have fields of their own. */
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
