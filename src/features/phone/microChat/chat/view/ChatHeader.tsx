import { router } from '@/core/router'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { ChatSparkFlamePainter } from '@/ui/decorations/badges'
import { Icon, type IconName } from '@/ui/Icon'
import type { ConversationHeader } from '../conversationHeader'
import type { MicroChat } from '../microChat'
import { AgentFace } from './AgentFace'
import styles from './ChatHeader.module.css'

interface ChatHeaderProps {
  chat: MicroChat
  header: ConversationHeader
  onInfo: () => void
  onRomance: () => void
  onSpark: () => void
  onCall: () => void
  onSettings: () => void
}

/** From the tip of the flame down, by level; the last for one that went out. */
const FLAMES: readonly (readonly string[])[] = [
  ['#ffb13b', '#ff625f'],
  ['#ff5b8f', '#d946ef'],
  ['#22d3ee', '#4f7cff'],
  ['#f8fcff', '#72c8ff'],
]
const ASHES = ['#9aa3ae', '#68717d']

export function ChatHeader({ chat, header, onInfo, onRomance, onSpark, onCall, onSettings }: ChatHeaderProps) {
  const { agentName, agentAvatar, statusLine, romance, spark } = header
  return (
    <header className={styles.header}>
      <RoundButton icon="arrow_back" label="返回" onTap={() => void router.back()} />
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
          {spark?.visible && (
            <button
              type="button"
              className={styles.spark}
              data-lit={spark.active ? '' : undefined}
              aria-label={spark.active ? `聊天火花 ${spark.streakDays} 天` : '聊天火花已熄灭'}
              onClick={onSpark}
            >
              <ChatSparkFlamePainter colors={(spark.active && FLAMES[Math.max(spark.level - 1, 0)]) || ASHES} />
              {spark.active && spark.streakDays}
            </button>
          )}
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
