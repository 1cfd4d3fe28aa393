import type { BubbleSkin } from '@/shared/chatBubble/bubblePalette'
import type { MicroChatMessage } from '@/shared/microChat/records/message'

/** What every bubble and card is drawn from. */
export interface BubbleProps {
  readonly message: MicroChatMessage
  /** The agent's name, or "ta" where the user's own message speaks of it. */
  readonly partnerName: string
  /** What the user has chosen for the bubbles of chats. */
  readonly skin: BubbleSkin | undefined
}
