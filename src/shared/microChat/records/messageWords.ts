/*
 * Turns a message into words for lists, archives, the chat and sharing. The functions lean on one
 * another: microChatMessageText hands cards and empty contents to lastMessagePreview and settled
 * transfers to messageSummaryText, while messageWords tries the content before the summary. Where
 * the whole record is at hand, a store card is checked first and sticker fields second, so both
 * outrank the message type. Contents that may hold JSON go through readCard, which gives undefined
 * instead of throwing.
 */
import { pickText } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, parseJson, textOf } from '@/core/json'
import { describeLock, parseLockTarget, parseUnlockTarget } from '@/shared/appLock/records'
import { describeReminder, parseReminderEntry, previewReminder } from '@/shared/records/reminder'
import { describeStoreCard } from '@/shared/records/storeCards'
import type { MicroChatMessage } from './message'
import { isStickerMessage } from './messageKinds'

/** Stands for the content of messages that aren't texts. */
const KINDS: Readonly<Record<string, string>> = {
  VOICE: '[语音]',
  IMAGE: '[图片]',
  STICKER: '[表情]',
  TRANSFER: '[转账]',
  TRANSFER_ACCEPTED: '[已收款]',
  TRANSFER_RETURNED: '[已退还]',
  STORE_GIFT: '[礼物]',
  STORE_PAYMENT_REQUEST: '[代付]',
  POKE: '[戳一戳]',
}

/**
 * States are compared in upper case, so new entries must be written that way.
 */
const ROMANCE_STATES: readonly [preview: string, states: readonly string[]][] = [
  ['[已缔结恋爱关系]', ['ACCEPTED', 'SUCCESS']],
  ['[恋爱邀请未接受]', ['REJECTED', 'DECLINED', 'FAILED']],
  ['[解除恋爱关系申请]', ['END_REQUEST', 'ENDING']],
  ['[恋爱关系已解除]', ['ENDED']],
  ['[解除恋爱关系申请未同意]', ['END_REJECTED']],
]

export const onOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

/**
 * Only a JSON object counts as a card. A text such as 5 or [1] is valid JSON too, but the check
 * for the brace keeps it a plain text.
 */
function readCard(content: string): JsonObject | undefined {
  if (!content.trimStart().startsWith('{')) return undefined
  // Users can type a brace, so a content like {不是卡片 must fall back to plain text instead of
  // breaking the preview.
  try {
    return asJsonObject(parseJson(content))
  } catch {
    return undefined
  }
}

/** Old messages about a relationship have no type that says so. */
const isAboutRomance = (card: JsonObject) =>
  ('agentName' in card && 'reply' in card) || ('state' in card && textOf(card.title).includes('恋爱'))

/**
 * The state decides first, then the reply of the card, and last the label for an invitation.
 * ROMANCE_INVITE with an empty reply gives the state INVITE, which no row lists, so it ends at
 * [恋爱邀请].
 */
function romancePreview(type: string, card: JsonObject = {}): string {
  const given = [card.state, card.status].find((value) => !isAbsent(value))
  // The suffix of the type serves only if the card has no state of its own: ROMANCE_ENDED with the
  // content 再见 has no card and yields ENDED.
  const state = textOf(given ?? (type.startsWith('ROMANCE_') ? type.slice('ROMANCE_'.length) : ''))
  const known = ROMANCE_STATES.find(([, states]) => states.includes(state.trim().toUpperCase()))
  return known?.[0] ?? (onOneLine(textOf(card.reply)) || '[恋爱邀请]')
}

/** For lists of conversations, which only contain the type and the content of the last message. */
export function lastMessagePreview(messageType: string, content: string): string {
  const type = messageType.trim().toUpperCase()
  const kind = KINDS[type]
  if (kind) return kind
  // 应用 takes the place of the app's name if the content has no readable target.
  if (type === 'APP_LOCK') return describeLock(parseLockTarget(content) ?? '应用')
  if (type === 'APP_UNLOCK') return `「${parseUnlockTarget(content)?.appName ?? '应用'}」的锁解开了`
  // An unreadable reminder falls through to the checks below and is shown as a card or as text.
  const reminder = type === 'REMINDER' && parseReminderEntry(content)
  if (reminder) return previewReminder(reminder)
  const card = readCard(content)
  // This must come before the check for TEXT, because old romance cards can arrive as TEXT and
  // would otherwise be shown as raw JSON.
  if (type.startsWith('ROMANCE_') || (card && isAboutRomance(card))) return romancePreview(type, card)
  // A text may begin with a brace, too. Of other types, show the text in the JSON.
  if (card && type !== 'TEXT') return onOneLine(pickText(card, ['title', 'text', 'message', 'content']) ?? '[消息]')
  return onOneLine(content)
}

/** For archives, exported files and searches. */
export function microChatMessageText(message: MicroChatMessage): string {
  const { messageType, content, sticker, image, transfer, storeCard } = message
  if (storeCard) {
    const words = describeStoreCard(storeCard, messageType === 'STORE_PAYMENT_REQUEST')
    return storeCard.buyerNote ? `${words} “${storeCard.buyerNote}”` : words
  }
  // The name is inside the brackets here, but follows them in messageSummaryText.
  if (isStickerMessage(message)) return sticker?.name ? `[表情：${sticker.name}]` : '[表情]'
  switch (messageType) {
    case 'TEXT':
      return content
    case 'VOICE':
      return `[语音] ${content}`
    case 'IMAGE':
      return image?.caption ? `[图片] ${image.caption}` : '[图片]'
    case 'TRANSFER':
      return `[转账] ${transfer?.amount ?? ''}${transfer?.remark ? ` ${transfer.remark}` : ''}`
    case 'REMINDER': {
      const reminder = parseReminderEntry(content)
      return reminder ? describeReminder(reminder) : lastMessagePreview(messageType, content)
    }
    case 'TRANSFER_ACCEPTED':
    case 'TRANSFER_RETURNED':
      return messageSummaryText(message)
    default:
      // Plain content is shown unchanged, with its line breaks. Cards and empty contents get a
      // preview, and if that is empty as well, the type remains: an empty SYSTEM message becomes
      // [SYSTEM].
      return (content && !readCard(content) ? content : lastMessagePreview(messageType, content)) || `[${messageType}]`
  }
}

/** For showing and copying a message in the chat. Without a text, it says what kind of message this is. */
export const messageWords = (message: MicroChatMessage): string =>
  message.content.trim() || messageSummaryText(message) || message.timeTip || ''

/** Returns JSON without empty fields. */
const writeRecord = (fields: Record<string, unknown>) =>
  JSON.stringify(fields, (_, value) => (value === '' || value === null ? undefined : value))

/** For sharing. Gifts and requests for payment stay JSON, because they are shown as cards there. */
export function messageSummaryText(message: MicroChatMessage): string {
  const { messageType, storeCard, sticker, transfer } = message
  const content = message.content.trim()
  if (storeCard) {
    const { productName, productImageUrl, recipientName, buyerNote, amount, paymentStatus, failureReason } = storeCard
    // The content stands in for a missing product name, so the card keeps a title.
    const common = { orderId: storeCard.orderId, productName: productName || content, productImageUrl, recipientName }
    // Both branches pass through writeRecord, so a gift that has only a product name becomes a
    // record with that single field. Zeros survive, since only empty texts and nulls are dropped.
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
  // The amount is compared with undefined, so that 0 is still written as ¥0.00. Absent parts are
  // filtered out before joining: 6 without a remark or content gives [转账] ¥6.00, with no trailing
  // space.
  return ['[转账]', amount !== undefined && `¥${amount.toFixed(2)}`, transfer?.remark || content]
    .filter(Boolean)
    .join(' ')
}
