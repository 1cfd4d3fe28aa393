/*
 * Shows a sheet with the actions for one conversation and resolves to the one that was tapped, or
 * to undefined if there was none. It changes nothing itself: the result is an action name that
 * `runConversationAction` understands. The rows are built from constant items, picked by whether
 * the entry is a group and whether it is pinned.
 */
import { SecondaryButton } from '@/ui/buttons'
import type { IconName } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { AMBER } from '../amber'
import type { ConversationEntry } from '../conversationEntry'
import type { ConversationAction } from '../rowActions'
import styles from './ConversationActionSheet.module.css'
import { ConversationFace } from './ConversationFace'

/**
 * Apart from `action`, the fields are passed to `MenuRow` as they are, so their names have to
 * match its props.
 */
interface Item {
  readonly action: ConversationAction
  readonly icon: IconName
  readonly fill: string
  readonly title: string
  readonly subtitle: string
}

const PIN: Item = {
  action: 'togglePin',
  icon: 'push_pin',
  fill: 'var(--phone-accent)',
  title: '置顶会话',
  subtitle: '固定在消息列表顶部',
}
/**
 * Keeps the action of `PIN`, since `togglePin` works in both directions and the list decides by
 * the entry's state.
 */
const UNPIN: Item = { ...PIN, title: '取消置顶', subtitle: '恢复按最近消息排序' }
/**
 * Takes effect right after the tap, as `runConversationAction` asks for confirmation only before
 * deleting messages.
 */
const REMOVE: Item = {
  action: 'removeFromList',
  icon: 'visibility_off',
  fill: AMBER,
  title: '从消息列表删除',
  subtitle: '只移除当前会话入口，不清空聊天记录',
}
const DELETE: Item = {
  action: 'deleteMessages',
  icon: 'delete_outline',
  fill: 'var(--phone-alert)',
  title: '删除消息',
  subtitle: '清空该会话的所有聊天记录',
}

/**
 * A chat gets three rows and a group two. `PIN` and `UNPIN` share an action and never appear
 * together, so the action can serve as the row's key.
 */
const itemsFor = ({ isGroup, isPinned }: ConversationEntry) => [
  ...(isGroup ? [] : [isPinned ? UNPIN : PIN]),
  REMOVE,
  DELETE,
]

/** Lets the user choose an action for a conversation. Groups can't be pinned. */
export const askConversationAction = (entry: ConversationEntry): Promise<ConversationAction | undefined> =>
  showAppSheet<ConversationAction>(
    ({ close }) => (
      <AppBottomSheet padding="0 16px 12px">
        <header className={styles.head}>
          <ConversationFace entry={entry} size={30} />
          <h2 className={styles.name}>{entry.name}</h2>
        </header>
        <MenuGroupCard>
          {itemsFor(entry).map(({ action, ...item }) => (
            <MenuRow
              key={action}
              {...item}
              color="#fff"
              danger={action === 'deleteMessages'}
              end={null}
              testId={`conversation-${action}`}
              onTap={() => close(action)}
            />
          ))}
        </MenuGroupCard>
        <div className={styles.cancel}>
          <SecondaryButton label="取消" onTap={close} />
        </div>
      </AppBottomSheet>
    ),
    { barrier: 0.2 },
  )
