import type { BubbleSkin } from '@/shared/chatBubble/bubblePalette'
import type { MicroChatMessage } from '@/shared/microChat/records/message'

/** The props of all bubbles and cards. */
export interface BubbleProps {
  readonly message: MicroChatMessage
  /** The agent's name, or "ta" in the user's own messages. */
  readonly partnerName: string
  /** The style that the user has chosen for chat bubbles. */
  readonly skin: BubbleSkin | undefined
}
