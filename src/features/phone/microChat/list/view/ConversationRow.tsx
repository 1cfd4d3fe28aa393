/*
 * Draws one conversation as a row with two modes, chosen by isSelected. While it is undefined, a
 * tap opens the chat, and both a swipe and a long press end in offerActions, which asks for an
 * action and hands the answer to runConversationAction. With true or false, taps on the row and on
 * its spark badge toggle the selection instead, and no actions are offered.
 */
import { memo } from 'react'
import { haptic } from '@/platform/phone'
import { SparkBadge } from '@/shared/microChat/SparkBadge'
import { Icon } from '@/ui/Icon'
import { SwipeRow } from '@/ui/SwipeRow'
import { UnreadCountBadge } from '@/ui/UnreadCountBadge'
import { useLongPress } from '@/ui/useLongPress'
import { type ConversationEntry, conversationAge, previewOf } from '../conversationEntry'
import type { ListPage } from '../listPage'
import { runConversationAction } from '../rowActions'
import { askConversationAction } from './ConversationActionSheet'
import { ConversationFace } from './ConversationFace'
import styles from './ConversationRow.module.css'
import { SwipeHint } from './SwipeHint'

interface ConversationRowProps {
  entry: ConversationEntry
  page: ListPage
  /** Undefined if the user isn't selecting chats. */
  isSelected: boolean | undefined
  isLast: boolean
}

/**
 * Compared with lastMessage character for character. If the two texts differ, the preview loses
 * its special style.
 */
const CLEARED = '聊天记录已清空'

/** A tap opens the conversation. A swipe to the left or a long press shows its actions. */
export const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { entry, page, isSelected, isLast } = props
  const isSelecting = isSelected !== undefined
  const offerActions = async () => {
    // The long press stays attached while the user selects, so it has to be stopped here. The
    // swipe needs no such check, since the row is then drawn without SwipeRow.
    if (isSelecting) return
    haptic('light')
    const action = await askConversationAction(entry)
    // Without a chosen action nothing runs.
    if (action) await runConversationAction(entry, action)
  }
  const press = useLongPress(() => void offerActions())
  // The button is an empty sibling of the row's contents, not their wrapper, so the spark badge
  // can have a tap of its own without being nested in a button. Being empty, the button needs the
  // aria-label as its name.
  const row = (
    <div
      {...press}
      className={styles.row}
      data-pinned={entry.isPinned ? '' : undefined}
      data-last={isLast ? '' : undefined}
      data-testid={`sim-qq-batch-conversation-${entry.targetId}`}
    >
      <button
        type="button"
        className={styles.hit}
        aria-label={entry.name}
        aria-pressed={isSelected}
        onClick={() => (isSelecting ? page.toggle(entry) : void page.open(entry))}
      />
      {isSelecting && (
        <span className={styles.mark} data-on={isSelected ? '' : undefined}>
          {isSelected && <Icon name="check" size={15} />}
        </span>
      )}
      <ConversationFace entry={entry} size={50} />
      <ConversationWords
        entry={entry}
        onSpark={() => (isSelecting ? page.toggle(entry) : void page.openSpark(entry))}
      />
    </div>
  )
  if (isSelecting) return row
  const behind = <SwipeHint icon="more_horiz" label="更多" />
  return <SwipeRow toLeft={{ threshold: 0.26, behind, onSwipe: () => void offerActions() }}>{row}</SwipeRow>
})

/**
 * A draft takes precedence over the last message in two ways: its time is shown instead of
 * lastTime, and the style for a cleared history is left off even if lastMessage equals CLEARED.
 */
function ConversationWords({ entry, onSpark }: { entry: ConversationEntry; onSpark: () => void }) {
  const { name, draft, spark, isCouple, isPinned, lastTime, lastMessage, unreadCount } = entry
  return (
    <span className={styles.words}>
      <span className={styles.line}>
        <strong className={styles.name}>{name}</strong>
        <SparkBadge spark={spark} onTap={onSpark} />
        {isCouple && <Icon name="favorite" size={14} className={styles.couple} label="情侣" />}
        {isPinned && <Icon name="push_pin" size={13} className={styles.pin} label="已置顶" />}
        <time className={styles.time}>{conversationAge(draft?.updatedAt ?? lastTime)}</time>
      </span>
      <span className={styles.line}>
        <span className={styles.preview} data-cleared={!draft && lastMessage === CLEARED ? '' : undefined}>
          {draft && <span className={styles.draft}>[草稿] </span>}
          {previewOf(entry)}
        </span>
        <UnreadCountBadge count={unreadCount} />
      </span>
    </span>
  )
}
