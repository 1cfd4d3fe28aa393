import { pickText } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson, parseWhole, textOf } from '@/core/json'

const codeOf = (value: unknown) => textOf(value).trim().toUpperCase()

/** The content of a gift from the phone's shop, or of a request to pay for one. */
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

/** The content is JSON, but old messages only contain the product's name. Broken JSON isn't taken for a name. */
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

/** The state of a request for payment. */
export const paymentStatusText = (status: string): string => PAYMENT_RESULTS[codeOf(status)] ?? '等待决定'

/** The card as one line of text. */
export function describeStoreCard(card: StoreCardPayload, isPaymentRequest: boolean): string {
  const { productName, recipientName, paymentStatus } = card
  const parts = [
    productName,
    recipientName && `送给 ${recipientName}`,
    isPaymentRequest && paymentStatusText(paymentStatus),
  ].filter(Boolean)
  return `${isPaymentRequest ? '[代付]' : '[礼物]'} ${parts.join(' · ')}`
}

/** Any message as one line of text. The JSON of gifts and requests for payment is replaced by a description. */
export function storeMessageText({ content, messageType }: { content: string; messageType: string }): string {
  const type = codeOf(messageType)
  const isRequest = type === 'STORE_PAYMENT_REQUEST'
  if ((type !== 'STORE_GIFT' && !isRequest) || !readFields(content)) return content.replace(/\s+/g, ' ').trim()
  return describeStoreCard(parseStoreCardPayload(content, isRequest), isRequest)
}
