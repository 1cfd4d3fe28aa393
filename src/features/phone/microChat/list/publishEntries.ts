import { publishShareTargets, updateHomePanel } from '@/shared/microChat/homePanel'
import { type ConversationEntry, conversationAge } from './conversationEntry'

const MOST_TARGETS = 4

/**
 * Passes the first chats to the real phone: for the app's panel on its home screen, and as targets when the user shares
 * something from another app.
 */
export function publishEntries(entries: readonly ConversationEntry[]) {
  const chats = entries.filter(({ isGroup }) => !isGroup)
  const [first] = chats
  void updateHomePanel(
    first && {
      name: first.name,
      message: first.lastMessage,
      time: conversationAge(first.lastTime),
      unread: first.unreadCount,
      avatar: first.avatarUrl ?? '',
      target: first.targetId,
    },
  )
  const targets = chats.filter(({ targetId }) => targetId).slice(0, MOST_TARGETS)
  void publishShareTargets(targets.map(({ targetId: id, name, avatarUrl: avatar = '' }) => ({ id, name, avatar })))
}
