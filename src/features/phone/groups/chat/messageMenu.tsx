/*
 * Shows the actions for one message in a bottom sheet and runs the chosen one. Each entry of the
 * table decides for itself whether it fits the message; the sheet only returns the chosen entry,
 * which runs after the sheet has given its result. The entries act through the chat object or
 * shared helpers, so this code keeps no state of its own.
 */
import type { CSSProperties } from 'react'
import { editMessage } from '@/shared/microChat/editMessage'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { messageWords } from '@/shared/microChat/records/messageWords'
import { isServerMessageId, reportMessage } from '@/shared/report/messageReport'
import { copyMessage } from '@/shared/talk/copyMessage'
import { SecondaryButton } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { updateMessage } from '../api'
import { type GroupChat, isStored, isWaiting } from './groupChat'
import styles from './messageMenu.module.css'

interface MenuItem {
  /**
   * Also the React key of the button, so two entries must not have the same label.
   */
  readonly label: string
  readonly icon: IconName
  readonly color: string
  /**
   * Gets the message as it was at the long press. If the service confirms it while the sheet is
   * open, the choice of entries doesn't change.
   */
  readonly isOffered: (message: MicroChatMessage) => boolean
  /**
   * May return a promise, which `openMessageMenu` awaits.
   */
  readonly run: (chat: GroupChat, message: MicroChatMessage) => unknown
}

const always = () => true

const ITEMS: readonly MenuItem[] = [
  {
    label: '复制',
    icon: 'content_copy',
    color: '#07c160',
    isOffered: always,
    // Copies the words as the bubble shows them, which `messageWords` derives from the message,
    // and tells whether an agent wrote them.
    run: (_, message) => copyMessage(messageWords(message), { isAi: !message.isMine }),
  },
  {
    label: '修改',
    icon: 'edit',
    color: '#07c160',
    // An unconfirmed message still has its request id as id, and `updateMessage` sends that id to
    // address the message.
    isOffered: (message) => message.messageType === 'TEXT' && isStored(message),
    run: ({ groupId, conversation }, message) =>
      editMessage(conversation, message, (text) => updateMessage(groupId, message.id, text)),
  },
  {
    label: '回复',
    icon: 'reply',
    color: '#10b981',
    isOffered: always,
    run: (chat, { isMine, senderName }) => chat.answerTo(isMine ? '我' : (senderName ?? '成员')),
  },
  {
    label: '@TA',
    icon: 'alternate_email',
    color: '#8b5cf6',
    isOffered: ({ isMine }) => !isMine,
    run: (chat, { senderName = '成员' }) => chat.mention(senderName),
  },
  {
    label: '撤回',
    icon: 'undo',
    color: '#f59e0b',
    // Hides the message on this device only, in contrast to 删除, which also removes a stored
    // message from the service.
    isOffered: (message) => message.isMine && isStored(message),
    run: (chat, { id }) => chat.recall(id),
  },
  {
    label: '删除',
    icon: 'delete_outline',
    color: '#ff3b30',
    // Leaves out a message that is just being sent: it has no confirmed id to delete yet, and it
    // no longer waits for a network.
    isOffered: (message) => isStored(message) || isWaiting(message),
    run: remove,
  },
  {
    label: '举报',
    icon: 'flag',
    color: '#ff3b30',
    // The report names both the message and the agent, so it needs a sender and an id from the
    // server. A message of blank text is left out too.
    isOffered: ({ isMine, senderId, id, content }) =>
      !isMine && Boolean(senderId) && content.trim() !== '' && isServerMessageId(id),
    run: (_, { id, senderId = '', senderName = '' }) =>
      reportMessage({ messageId: id, agentId: senderId, agentName: senderName, scene: 'SIM_GROUP' }),
  },
]

/** Opens the menu after a long press. `message` must contain the name of its sender. */
export async function openMessageMenu(chat: GroupChat, message: MicroChatMessage): Promise<void> {
  // Takes the focus from the input before the sheet appears.
  chat.view().blurInput()
  const chosen = await showAppSheet<MenuItem>(({ close }) => (
    <AppBottomSheet padding="4px 14px 12px" testId="group-message-menu">
      <div className={styles.items}>
        {ITEMS.filter(({ isOffered }) => isOffered(message)).map((item) => (
          <button
            key={item.label}
            type="button"
            className={styles.item}
            style={{ '--tone': item.color } as CSSProperties}
            onClick={() => close(item)}
          >
            <Icon name={item.icon} size={20} />
            <span>{item.label}</span>
            <Icon name="chevron_right" size={18} />
          </button>
        ))}
      </div>
      <SecondaryButton label="取消" height={46} onTap={() => close()} />
    </AppBottomSheet>
  ))
  // `chosen` is undefined after 取消. The page may have been closed while the sheet was open, and
  // then nothing is run on its chat.
  if (chat.page.alive) await chosen?.run(chat, message)
}

/**
 * Handles its own failure, so the success message appears only after `deleteMessage` has finished.
 * For a waiting message that can be discarded locally, this happens without a request.
 */
async function remove(chat: GroupChat, { id }: MicroChatMessage): Promise<void> {
  try {
    await chat.deleteMessage(id)
    showToast('已删除')
  } catch (error) {
    tellFailure(error, '删除失败，请重试', showToast)
  }
}
