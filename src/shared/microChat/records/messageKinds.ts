import type { MicroChatMessage } from './message'

const STICKER_KINDS = ['STICKER', 'EMOJI', 'CUSTOM_STICKER', 'STICKER_MESSAGE']

export const isStickerMessage = ({ messageType, sticker, stickerId, stickerKey }: MicroChatMessage): boolean =>
  STICKER_KINDS.includes(messageType) || Boolean(sticker || stickerId || stickerKey)

const SPOKEN_KINDS = ['TEXT', 'VOICE', 'STICKER', 'IMAGE', 'TRANSFER']

/** Whether it is a message of somebody. All other kinds say that something has happened. */
export const isSpokenMessage = ({ messageType }: MicroChatMessage): boolean => SPOKEN_KINDS.includes(messageType)

const WORDS = ['TEXT', 'SYSTEM', 'TIP']

/** Whether it only contains a time. Other messages show theirs above the text. */
export const isTimeLine = (message: MicroChatMessage): boolean => {
  const { timeTip, messageType, content } = message
  return (
    timeTip !== undefined &&
    WORDS.includes(messageType) &&
    ['', timeTip].includes(content) &&
    !isStickerMessage(message)
  )
}

/** Whether the user can select it for sharing. Notes of the service can't be shared, except pokes. */
export const isSelectable = (message: MicroChatMessage): boolean =>
  !isTimeLine(message) && (!message.isSystemLike || message.messageType === 'POKE')

const statusOf = ({ sendStatus = '' }: MicroChatMessage) => sendStatus.trim().toUpperCase()

export const isBlockedByAgent = (message: MicroChatMessage): boolean =>
  ['AGENT_BLOCKED', 'BLOCKED_BY_AGENT'].includes(statusOf(message))

const FAILED = '发送失败'
const STATUS_LABELS: Readonly<Record<string, string>> = {
  AGENT_BLOCKED: '已被对方拉黑',
  BLOCKED_BY_AGENT: '已被对方拉黑',
  SUCCESS: '已读',
  FAILED,
  FAIL: FAILED,
  ERROR: FAILED,
  SENDING: '发送中',
  WAITING: '等待网络，恢复后自动发送',
  DELIVERED: '已送达',
  RECALLED: '',
}

/** Whether it is a message of the user that the service doesn't have. */
export const hasFailed = (message: MicroChatMessage): boolean =>
  message.isMine && STATUS_LABELS[statusOf(message)] === FAILED

/** The text below a message of the user. It may be empty. */
export function deliveryStatusLabel(message: MicroChatMessage): string {
  if (!message.isMine) return ''
  const status = statusOf(message)
  // a text returns to the input, and a sticker can be tapped again, but for a picture users need to know what to do
  if (hasFailed(message) && message.messageType === 'IMAGE') return `${FAILED}，请重新选择图片`
  return STATUS_LABELS[status] ?? message.sendStatus?.trim() ?? ''
}
