/*
 * Draws the rows of the conversation list and connects taps, swipes and long presses with the
 * actions of `ConversationList`. `RowContent` is the look shared by both kinds of rows;
 * `SystemRow` adds just a tap, `ConversationRow` also pinning and deleting. Swipes and the
 * long-press menu call the same `pin` and `remove`, so both ways behave alike.
 */
import { memo } from 'react'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { openAgentChat } from '@/shared/agents'
import { AgentCardBadge } from '@/shared/agents/AgentCardBadge'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { SwipeRow } from '@/ui/SwipeRow'
import { UnreadCountBadge } from '@/ui/UnreadCountBadge'
import { useLongPress } from '@/ui/useLongPress'
import { ConversationAvatar } from './ConversationAvatar'
import styles from './ConversationRow.module.css'
import { type ConversationItem, conversationTimeLabel } from './conversation'
import { confirmAndDelete, showConversationActions, togglePin } from './conversationActions'
import type { ConversationList } from './conversationList'

interface ConversationRowProps {
  item: ConversationItem
  list: ConversationList
}

/** Shown behind a row while the user swipes it. */
export const SwipeHint = ({ icon, label, side }: { icon: IconName; label: string; side: 'left' | 'right' }) => (
  <span className={styles.hint} data-side={side}>
    <Icon name={icon} size={22} />
    {label}
  </span>
)

/** More than fits into a row. Without this limit, the browser would lay out whole messages. */
const PREVIEW_LENGTH = 100

/**
 * Holds no handlers, so each kind of row can wrap it in its own gestures.
 */
const RowContent = ({ item }: { item: ConversationItem }) => (
  <>
    <ConversationAvatar item={item} />
    <span className={styles.words}>
      <span className={styles.line}>
        <strong className={styles.title}>{item.title}</strong>
        <AgentCardBadge cardType={item.cardType} />
        {item.kind === 'system' && <small className={styles.tag}>系统</small>}
        {item.pinned && <Icon name="push_pin" size={13} className={styles.pin} label="已置顶" />}
        <time className={styles.time}>{conversationTimeLabel(item.lastActive)}</time>
      </span>
      <span className={styles.line}>
        <span className={styles.preview}>{item.preview.slice(0, PREVIEW_LENGTH)}</span>
        <UnreadCountBadge count={item.unread} />
      </span>
    </span>
  </>
)

/** The latest system message. It can only be opened. */
export function SystemRow({ item, list }: ConversationRowProps) {
  // Marking as read isn't awaited, so the page opens without waiting for it.
  const open = () => {
    haptic('light')
    void list.markRead(item)
    void router.push('/systemMessage')
  }
  return (
    <Tappable className={styles.row} onTap={open} testId="conversation-system">
      <RowContent item={item} />
    </Tappable>
  )
}

/** The chat with an agent. A swipe to the right pins it, one to the left deletes it. A long press offers both. */
export const ConversationRow = memo(function ConversationRow({ item, list }: ConversationRowProps) {
  // `memo` compares `item` and `list` by reference. A changed conversation must therefore arrive
  // as a new object; changing the old one in place wouldn't redraw the row.
  const { id, title, pinned, cardType } = item
  const open = () => {
    haptic('light')
    void list.markRead(item)
    void openAgentChat(id, cardType)
  }
  const pin = () => void togglePin(list, item)
  // The removal is handed over as a callback, so it runs when `confirmAndDelete` calls it and not
  // as soon as the swipe ends.
  const remove = () => void confirmAndDelete(title, () => list.remove(item))
  const press = useLongPress(async () => {
    haptic('light')
    // `pinned` is passed along so that the menu can fit the current state. A result other than
    // these two actions does nothing.
    const action = await showConversationActions(title, pinned)
    if (action === 'togglePin') pin()
    if (action === 'delete') remove()
  })
  // Deleting has the higher threshold, 0.35 against 0.25 for pinning. Each hint sits on the side
  // opposite to the swipe's direction, where the moving row uncovers it. The pin hint names the
  // change to come: a pinned row shows `取消置顶`.
  return (
    <SwipeRow
      toRight={{
        threshold: 0.25,
        behind: (
          <SwipeHint
            side="left"
            icon={pinned ? 'push_pin_outlined' : 'push_pin'}
            label={pinned ? '取消置顶' : '置顶'}
          />
        ),
        onSwipe: pin,
      }}
      toLeft={{
        threshold: 0.35,
        behind: <SwipeHint side="right" icon="delete_outline" label="删除" />,
        onSwipe: remove,
      }}
    >
      <div {...press}>
        <Tappable className={styles.row} onTap={open} testId={`chat_${id}`}>
          <RowContent item={item} />
        </Tappable>
      </div>
    </SwipeRow>
  )
})
