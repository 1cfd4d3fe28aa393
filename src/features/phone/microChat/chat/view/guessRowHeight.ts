import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isStickerMessage, isTimeLine } from '@/shared/microChat/records/messageKinds'

/** Signs in a line of a bubble, and how high that is. */
const [LINE_SIGNS, LINE_HEIGHT] = [16, 22]
/** What stands around the words: the bubble's edges, the name above or the state below, the gap to the next row. */
const FRAME_HEIGHT = 50
const CARD_HEIGHT = 180
const NOTE_HEIGHT = 42

/** About how high a message is drawn. */
export function guessRowHeight(message: MicroChatMessage): number {
  const { messageType, content, isSystemLike, timeTip } = message
  if (isSystemLike || isTimeLine(message)) return NOTE_HEIGHT
  if (timeTip !== undefined) return NOTE_HEIGHT + guessRowHeight({ ...message, timeTip: undefined })
  if (messageType !== 'TEXT' || isStickerMessage(message)) return CARD_HEIGHT
  let lines = 0
  for (const line of content.split('\n')) lines += Math.max(1, Math.ceil(line.length / LINE_SIGNS))
  return lines * LINE_HEIGHT + FRAME_HEIGHT
}
