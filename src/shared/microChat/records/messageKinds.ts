import type { MicroChatMessage } from './message'

const STICKER_KINDS = ['STICKER', 'EMOJI', 'CUSTOM_STICKER', 'STICKER_MESSAGE']

export const isStickerMessage = ({ messageType, sticker, stickerId, stickerKey }: MicroChatMessage): boolean =>
  STICKER_KINDS.includes(messageType) || Boolean(sticker || stickerId || stickerKey)

const WORDS = ['TEXT', 'SYSTEM', 'TIP']

/** It only tells the time. Others have that above what they say. */
export const isTimeLine = (message: MicroChatMessage): boolean => {
  const { timeTip, messageType, content } = message
  return (
    timeTip !== undefined &&
    WORDS.includes(messageType) &&
    ['', timeTip].includes(content) &&
    !isStickerMessage(message)
  )
}

/** Whether it can be shared: what the service notes in between can't, except that somebody was poked. */
export const isSelectable = (message: MicroChatMessage): boolean =>
  !isTimeLine(message) && (!message.isSystemLike || message.messageType === 'POKE')

const statusOf = ({ sendStatus = '' }: MicroChatMessage) => sendStatus.trim().toUpperCase()

export const isBlockedByAgent = (message: MicroChatMessage): boolean =>
  ['AGENT_BLOCKED', 'BLOCKED_BY_AGENT'].includes(statusOf(message))

const STATUS_LABELS: Readonly<Record<string, string>> = {
  AGENT_BLOCKED: '已被对方拉黑',
  BLOCKED_BY_AGENT: '已被对方拉黑',
  SUCCESS: '已读',
  FAILED: '发送失败',
  FAIL: '发送失败',
  ERROR: '发送失败',
  SENDING: '发送中',
  DELIVERED: '已送达',
  RECALLED: '',
}

/** What stands under one of the user's own messages; empty for nothing. */
export function deliveryStatusLabel(message: MicroChatMessage): string {
  if (!message.isMine) return ''
  const status = statusOf(message)
  return STATUS_LABELS[status] ?? message.sendStatus?.trim() ?? ''
}

/** A record without what is missing in it. */
const writeRecord = (fields: Record<string, unknown>) =>
  JSON.stringify(fields, (_, value) => (value === '' || value === null ? undefined : value))

/** What it says, to be read or copied. What has no words of its own is named. */
export const messageWords = (message: MicroChatMessage): string =>
  message.content.trim() || messageSummaryText(message) || message.timeTip || ''

/** What others see of it where it is shared. Cards of the store go on as records. */
export function messageSummaryText(message: MicroChatMessage): string {
  const { messageType, storeCard, sticker, transfer } = message
  const content = message.content.trim()
  if (storeCard) {
    const { productName, productImageUrl, recipientName, buyerNote, amount, paymentStatus, failureReason } = storeCard
    const common = { orderId: storeCard.orderId, productName: productName || content, productImageUrl, recipientName }
    return messageType === 'STORE_GIFT'
      ? writeRecord({ ...common, productId: storeCard.productId, buyerNote })
      : writeRecord({
          paymentRequestId: storeCard.paymentRequestId,
          ...common,
          amount,
          paymentStatus: paymentStatus || 'WAITING',
          failureReason,
        })
  }
  if (isStickerMessage(message)) return sticker?.name ? `[表情] ${sticker.name}` : '[表情]'
  if (messageType === 'IMAGE') return '[图片]'
  if (messageType === 'TRANSFER_ACCEPTED') return '[转账] 已收款'
  if (messageType === 'TRANSFER_RETURNED') return '[转账] 已退还'
  if (messageType !== 'TRANSFER') return content
  const amount = transfer?.amount
  return ['[转账]', amount !== undefined && `¥${amount.toFixed(2)}`, transfer?.remark || content]
    .filter(Boolean)
    .join(' ')
}
