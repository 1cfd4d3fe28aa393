import type { ConversationHeader } from '@/shared/microChat/header/conversationHeader'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { SparkBadge } from '@/shared/microChat/SparkBadge'
import { Icon, type IconName } from '@/ui/Icon'
import type { MicroChat } from '../microChat'
import { AgentFace } from './AgentFace'
import styles from './ChatHeader.module.css'

interface ChatHeaderProps {
  chat: MicroChat
  header: ConversationHeader
  onBack: () => void
  onInfo: () => void
  onRomance: () => void
  onSpark: () => void
  onCall: () => void
  onSettings: () => void
}

export function ChatHeader({ chat, header, onBack, onInfo, onRomance, onSpark, onCall, onSettings }: ChatHeaderProps) {
  const { agentName, agentAvatar, statusLine, romance, spark } = header
  return (
    <header className={styles.header}>
      <RoundButton icon="arrow_back" label="返回" onTap={onBack} />
      <AgentFace chat={chat} className={styles.face} src={agentAvatar} name={agentName} size={39} radius={13} />
      <div className={styles.who}>
        <div className={styles.line}>
          <button type="button" className={styles.name} onClick={onInfo}>
            {agentName}
          </button>
          {isRomanceActive(romance) && (
            <button
              type="button"
              className={styles.couple}
              title={`情侣等级 ${romance.level}`}
              aria-label={`情侣等级 ${romance.level}`}
              onClick={onRomance}
            >
              <Icon name="favorite" size={14} />
            </button>
          )}
          <SparkBadge spark={spark} onTap={onSpark} />
        </div>
        <p className={styles.status}>{statusLine}</p>
      </div>
      <RoundButton icon="call" label="语音通话" onTap={onCall} />
      <RoundButton icon="more_horiz" label="好友设置" onTap={onSettings} />
    </header>
  )
}

const RoundButton = ({ icon, label, onTap }: { icon: IconName; label: string; onTap: () => void }) => (
  <button type="button" className={styles.round} aria-label={label} onClick={onTap}>
    <Icon name={icon} size={21} />
  </button>
)
