import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isStickerMessage, isTimeLine } from '@/shared/microChat/records/messageKinds'

/** Characters in a line of a bubble, and the height of such a line. */
const [LINE_SIGNS, LINE_HEIGHT] = [16, 22]
/**
 * The height of everything around the text: the bubble's padding, the name above or the status below, the gap to the
 * next row.
 */
const FRAME_HEIGHT = 50
const CARD_HEIGHT = 180
const NOTE_HEIGHT = 42

/** Estimates the height of a message. */
export function guessRowHeight(message: MicroChatMessage): number {
  const { messageType, content, isSystemLike, timeTip } = message
  if (isSystemLike || isTimeLine(message)) return NOTE_HEIGHT
  if (timeTip !== undefined) return NOTE_HEIGHT + guessRowHeight({ ...message, timeTip: undefined })
  if (messageType !== 'TEXT' || isStickerMessage(message)) return CARD_HEIGHT
  let lines = 0
  for (const line of content.split('\n')) lines += Math.max(1, Math.ceil(line.length / LINE_SIGNS))
  return lines * LINE_HEIGHT + FRAME_HEIGHT
}
