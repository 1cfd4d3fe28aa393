import { ensureOpacity80 } from '@/shared/chatBubble/bubblePalette'
import { ChatTypingDots } from '@/ui/dots'
import { type ArgbColour, cssColour } from '@/ui/form/colour'
import styles from './ReplyPendingBubble.module.css'

/** Stands where the agent's reply will be, until its first words arrive. */
export const ReplyPendingBubble = ({ colour }: { colour: ArgbColour }) => (
  <div className={styles.bubble} style={{ background: cssColour(ensureOpacity80(colour)) }} data-testid="reply-pending">
    <ChatTypingDots />
  </div>
)
