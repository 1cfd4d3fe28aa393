/*
 * Shows the actions that `listMessageActions` offers for a message as tiles in a bottom sheet. A
 * tap hands the action to `close`, which makes it the result of the promise that
 * `chooseMessageAction` returned. Nothing is carried out here, so the caller has to act on the
 * result.
 */
import { haptic } from '@/platform/phone'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { accentStyle } from '@/ui/accent'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { listMessageActions, type MessageAction } from '../messageMenu'
import styles from './MessageActionSheet.module.css'

interface MessageActionSheetProps {
  message: MicroChatMessage
  /**
   * Gets the action itself, not its label or its position among the tiles.
   */
  onChoose: (action: MessageAction) => void
}

const MessageActionSheet = ({ message, onChoose }: MessageActionSheetProps) => (
  <AppBottomSheet floating padding="4px 16px 18px" testId="message-actions">
    <header className={styles.head}>
      <span className={styles.emblem}>
        <Icon name="chat_bubble_outline" size={21} />
      </span>
      <h2 className={styles.title}>消息操作</h2>
    </header>
    <div className={styles.tiles}>
      {listMessageActions(message).map(({ action, label, icon, color }) => (
        <button
          key={action}
          type="button"
          className={styles.tile}
          style={accentStyle(color)}
          onClick={() => {
            haptic('selection')
            onChoose(action)
          }}
        >
          <Icon name={icon} size={23} />
          {label}
        </button>
      ))}
    </div>
  </AppBottomSheet>
)

/**
 * `close` serves directly as `onChoose`, so one tap both closes the sheet and delivers the action.
 * Callers must also expect `undefined`, for a sheet that was closed without a choice.
 */
export const chooseMessageAction = (message: MicroChatMessage): Promise<MessageAction | undefined> =>
  showAppSheet<MessageAction>(({ close }) => <MessageActionSheet message={message} onChoose={close} />, {
    barrier: 0.42,
  })
