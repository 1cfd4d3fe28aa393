/*
 * Draws the row of a chat with a delisted agent and ties its gestures to the conversation list. A
 * tap opens the chat. A swipe to the left starts the deletion directly, while a long press goes
 * through the action menu first. Both end in the same confirmation, so nothing is deleted by a
 * gesture alone.
 */
import { memo } from 'react'
import { haptic } from '@/platform/phone'
import { delistedAgentName, delistedPreviewText, openDelistedChat } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { Tappable } from '@/ui/buttons'
import { SwipeRow } from '@/ui/SwipeRow'
import { useLongPress } from '@/ui/useLongPress'
import { DelistedAvatar, DelistedTag } from '../delisted/DelistedAvatar'
import { SwipeHint } from './ConversationRow'
import { conversationTimeLabel } from './conversation'
import { confirmAndDelete, showConversationActions } from './conversationActions'
import type { ConversationList } from './conversationList'
import styles from './DelistedConversationRow.module.css'

interface DelistedConversationCardProps {
  chat: ConversationRef
  /**
   * Already formatted by the row, so the card needs no clock of its own.
   */
  timeText: string
  onTap: () => void
}

const DelistedConversationCard = ({ chat, timeText, onTap }: DelistedConversationCardProps) => (
  <Tappable className={styles.card} onTap={onTap} testId={`delisted-chat-row-${chat.agentId}`}>
    <DelistedAvatar avatarUrl={chat.avatarUrl} name={chat.name} size={48} />
    <span className={styles.words}>
      <span className={styles.line}>
        <strong className={styles.name}>{delistedAgentName(chat)}</strong>
        <DelistedTag />
        <time className={styles.time}>{timeText}</time>
      </span>
      <span className={styles.preview} data-testid={`delisted-chat-preview-${chat.agentId}`}>
        {delistedPreviewText(chat)}
      </span>
    </span>
  </Tappable>
)

/** A chat whose agent was taken down. It can be read, and deleted with a swipe to the left or a long press. */
export const DelistedConversationRow = memo(function DelistedConversationRow(props: {
  chat: ConversationRef
  list: ConversationList
}) {
  const { chat, list } = props
  const name = delistedAgentName(chat)
  // Shared by the swipe and the menu. The promise is dropped with `void` because
  // `confirmAndDelete` itself reports how the deletion ended. The third argument replaces its
  // default warning.
  const remove = () =>
    void confirmAndDelete(
      name,
      () => list.removeDelisted(chat),
      '删除后这条会话将不再显示在消息列表和「聊天记录导出」里。',
    )
  // No `pinned` is passed, so the menu offers just the deletion. Closing it without a choice gives
  // something other than 'delete', and nothing happens.
  const press = useLongPress(async () => {
    haptic('light')
    if ((await showConversationActions(name)) === 'delete') remove()
  })
  const open = () => {
    haptic('light')
    openDelistedChat(chat)
  }
  return (
    <SwipeRow
      toLeft={{
        threshold: 0.35,
        behind: <SwipeHint side="right" icon="delete_outline" label="删除" />,
        onSwipe: remove,
      }}
    >
      <div {...press} className={styles.room}>
        <DelistedConversationCard chat={chat} timeText={conversationTimeLabel(chat.lastActive)} onTap={open} />
      </div>
    </SwipeRow>
  )
})
