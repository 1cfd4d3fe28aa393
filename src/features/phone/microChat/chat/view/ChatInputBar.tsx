import type { Ref } from 'react'
import { useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import type { TextField } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import type { MicroChat } from '../microChat'
import styles from './ChatInputBar.module.css'

/** The input of a chat. While the agent is replying, the user can type but not send. */
export function ChatInputBar({ chat, ref }: { chat: MicroChat; ref: Ref<TextField> }) {
  const { input, state } = chat.conversation
  const hasText = useHolder(input, (text) => text.trim() !== '')
  const isBusy = useHolder(state, (conversation) => conversation.isBusy)
  const panel = useHolder(chat.panel)
  const send = () => void chat.sendText()
  return (
    <TalkInput
      ref={ref}
      text={input}
      hint="发送消息"
      label="消息"
      maxLines={4}
      onSendKey={send}
      onFocus={chat.closePanels}
      className={styles.bar}
      fieldClassName={styles.field}
      testId="micro-chat-input"
    >
      <RoundIconButton icon="emoji_emotions" label="表情包" onTap={() => chat.togglePanel('stickers')} />
      <RoundIconButton
        icon={panel === 'more' ? 'close' : 'add'}
        label={panel === 'more' ? '收起更多功能' : '更多功能'}
        onTap={() => chat.togglePanel('more')}
      />
      {hasText && (
        <button
          type="button"
          className={styles.send}
          aria-label="发送"
          // not left out, because it would come back just where the user is about to tap another button
          disabled={isBusy}
          data-testid="send"
          onClick={send}
        >
          <Icon name="arrow_upward" size={22} />
        </button>
      )}
    </TalkInput>
  )
}

const RoundIconButton = ({ icon, label, onTap }: { icon: IconName; label: string; onTap: () => void }) => (
  <button type="button" className={styles.round} title={label} aria-label={label} onClick={onTap}>
    <Icon name={icon} size={23} />
  </button>
)
