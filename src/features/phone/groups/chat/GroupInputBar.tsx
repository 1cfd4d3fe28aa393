/*
 * Draws the bottom of a group chat: the line naming whom the user replies to, the text field, and
 * a panel with tools. The text, the reply target and the panel's state are held by the chat, so
 * this component only shows them and calls the chat's methods. One place beside the field holds
 * either the send button or the button that opens the panel, depending on the text and on whether
 * the chat is busy.
 */
import type { CSSProperties, Ref } from 'react'
import { useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import type { TextField } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './GroupInputBar.module.css'
import type { GroupChat } from './groupChat'

/** While the agents are answering, the user can type but not send. */
export function GroupInputBar({ chat, ref }: { chat: GroupChat; ref: Ref<TextField> }) {
  const { input, state } = chat.conversation
  // Spaces alone don't count as text, so the plus button stays.
  const hasText = useHolder(input, (text) => text.trim() !== '')
  // While busy, the plus button replaces the send button even if there is text. Their different
  // keys make React create a new button instead of turning one into the other.
  const isBusy = useHolder(state, (conversation) => conversation.isBusy)
  const isOpen = useHolder(chat.isPanelOpen)
  // Empty means that no reply is being written, which is why cancelling sets an empty string.
  const target = useHolder(chat.replyTarget)
  // Shared by the send button and the keyboard's send key.
  const send = () => void chat.sendText()
  return (
    <>
      {target && (
        <div className={styles.answering}>
          <Icon name="reply" size={18} />
          <span className={styles.target}>回复 {target}</span>
          <button type="button" aria-label="取消回复" onClick={() => chat.replyTarget.set('')}>
            <Icon name="close" size={18} />
          </button>
        </div>
      )}
      <TalkInput
        ref={ref}
        text={input}
        hint="发送群消息"
        label="群消息"
        maxLines={4}
        onSendKey={send}
        onFocus={chat.closePanel}
        className={styles.bar}
        fieldClassName={styles.field}
        testId="group-input"
      >
        {hasText && !isBusy ? (
          <button key="send" type="button" className={styles.send} data-testid="group-send" onClick={send}>
            发送
          </button>
        ) : (
          <button
            key="plus"
            type="button"
            className={styles.plus}
            aria-label={isOpen ? '收起更多功能' : '更多功能'}
            onClick={chat.togglePanel}
          >
            <Icon name={isOpen ? 'close' : 'add'} size={24} />
          </button>
        )}
      </TalkInput>
      {isOpen && (
        <div className={styles.panel}>
          <Tool label="@成员" icon="alternate_email" color="#f59e0b" onTap={() => chat.mention()} />
          <Tool
            label="群成员"
            icon="groups"
            color="#07c160"
            onTap={() => {
              // The tools don't close the panel by themselves, so it is closed here before the
              // members open.
              chat.closePanel()
              chat.openMembers()
            }}
          />
        </div>
      )}
    </>
  )
}

interface ToolProps {
  label: string
  icon: IconName
  /**
   * Reaches the style sheet as the custom property `--tone`.
   */
  color: string
  onTap: () => void
}

/**
 * The cast is needed because `CSSProperties` doesn't accept custom properties such as `--tone`.
 */
const Tool = ({ label, icon, color, onTap }: ToolProps) => (
  <button type="button" className={styles.tool} style={{ '--tone': color } as CSSProperties} onClick={onTap}>
    <span className={styles.tile}>
      <Icon name={icon} size={25} />
    </span>
    {label}
  </button>
)
