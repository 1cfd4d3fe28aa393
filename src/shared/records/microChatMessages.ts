import { pickText } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson, parseWhole, textOf } from '@/core/json'

/** The messages of the simulated phone's messenger as plain words, for lists, exports and searches. */

const codeOf = (value: unknown) => textOf(value).trim().toUpperCase()

export const microChatMessageType = (message: JsonObject): string =>
  codeOf(message.messageType ?? message.message_type) || 'TEXT'

export function isOwnMicroChatMessage(message: JsonObject): boolean {
  const value = message.isMe ?? message.is_me
  return value === true || value === 1
}

/** What people write to each other; anything else is a note on what happened. */
export const isSpokenMessage = (type: string): boolean =>
  ['TEXT', 'VOICE', 'STICKER', 'IMAGE', 'TRANSFER'].includes(type)

export function microChatMessageText(message: JsonObject): string {
  const content = textOf(message.content)
  const type = microChatMessageType(message)
  switch (type) {
    case 'TEXT':
      return content
    case 'VOICE':
      return `[语音] ${content}`
    case 'STICKER': {
      const name = textOf(asJsonObject(message.sticker)?.name)
      return name ? `[表情：${name}]` : '[表情]'
    }
    case 'IMAGE': {
      const caption = textOf(asJsonObject(message.image)?.caption)
      return caption ? `[图片] ${caption}` : '[图片]'
    }
    case 'TRANSFER': {
      const amount = textOf(message.transferAmount ?? message.transfer_amount)
      const remark = textOf(message.transferRemark ?? message.transfer_remark)
      return `[转账] ${amount}${remark && ` ${remark}`}`
    }
    case 'POKE':
      return content || '[戳一戳]'
    default:
      return content || `[${type}]`
  }
}

/** What a gift from the store, or the wish that somebody pays for one, is shown with. */
export interface StoreCardPayload {
  readonly productName: string
  readonly productImageUrl: string
  readonly recipientName: string
  readonly buyerNote: string
  readonly paymentStatus: string
  readonly failureReason: string
  readonly amount: number | undefined
  readonly orderId: string
  readonly productId: string
  readonly paymentRequestId: string
}

function readFields(content: string): JsonObject | undefined {
  try {
    return asJsonObject(parseJson(content))
  } catch {
    return undefined
  }
}

/** Such a message holds a record; an old one holds only the name of what was bought. A broken record is no name. */
export function parseStoreCardPayload(content: string, isPaymentRequest: boolean): StoreCardPayload {
  const record = readFields(content)
  const fields = record ?? {}
  const oldName = record || content.trim().startsWith('{') ? '' : content.trim()
  const read = (key: string, fallback = '') => pickText(fields, [key]) ?? fallback
  const { amount } = fields
  return {
    productName: read('productName', oldName || (isPaymentRequest ? '一份商品' : '一份礼物')),
    productImageUrl: read('productImageUrl'),
    recipientName: read('recipientName'),
    buyerNote: read('buyerNote'),
    paymentStatus: read('paymentStatus', 'WAITING'),
    failureReason: read('failureReason'),
    orderId: read('orderId'),
    productId: read('productId'),
    paymentRequestId: read('paymentRequestId'),
    amount: typeof amount === 'number' ? Math.trunc(amount) : parseWhole(textOf(amount)),
  }
}

const PAYMENT_RESULTS: Readonly<Record<string, string>> = { PAID: '已代付', DECLINED: '未代付', FAILED: '处理失败' }

/** How a request to pay for somebody stands. */
export const paymentStatusText = (status: string): string => PAYMENT_RESULTS[codeOf(status)] ?? '等待决定'

/** One line for any message, also for gifts and requests to pay, whose content is a record. */
export function storeMessageText({ content, messageType }: { content: string; messageType: string }): string {
  const type = codeOf(messageType)
  const isRequest = type === 'STORE_PAYMENT_REQUEST'
  if ((type !== 'STORE_GIFT' && !isRequest) || !readFields(content)) return content.replace(/\s+/g, ' ').trim()
  const { productName, recipientName, paymentStatus } = parseStoreCardPayload(content, isRequest)
  const parts = [
    productName,
    recipientName && `送给 ${recipientName}`,
    isRequest && paymentStatusText(paymentStatus),
  ].filter(Boolean)
  return `${isRequest ? '[代付]' : '[礼物]'} ${parts.join(' · ')}`
}
