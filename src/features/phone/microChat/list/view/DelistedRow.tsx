/*
 * Puts this list's gestures around the shared row for a delisted chat. A tap opens the chat, while
 * a swipe to the left and a long press both hide it. The row has no selection state, so it behaves
 * the same while the user selects other chats.
 */
import { DelistedMicroChatRow } from '@/features/talk/conversations'
import { openDelistedChat } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { SwipeRow } from '@/ui/SwipeRow'
import { useLongPress } from '@/ui/useLongPress'
import { conversationAge } from '../conversationEntry'
import { hideDelisted } from '../rowActions'
import styles from './ConversationListBody.module.css'
import { SwipeHint } from './SwipeHint'

/** The chat with an agent that was taken down. The user can read it, or hide it on this device. */
export function DelistedRow({ chat, isLast }: { chat: ConversationRef; isLast: boolean }) {
  // Hiding is the only action here, so no action sheet comes first.
  const hide = () => void hideDelisted(chat)
  const press = useLongPress(hide)
  const behind = <SwipeHint icon="visibility_off" label="隐藏" />
  return (
    <SwipeRow toLeft={{ threshold: 0.26, behind, onSwipe: hide }}>
      <div {...press} className={`${styles.room} ${isLast ? styles.last : ''}`}>
        <DelistedMicroChatRow
          chat={chat}
          timeText={chat.lastActive ? conversationAge(chat.lastActive) : ''}
          onTap={() => openDelistedChat(chat)}
        />
      </div>
    </SwipeRow>
  )
}
