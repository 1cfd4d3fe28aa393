import type { ReactNode } from 'react'
import { router } from '@/core/router'
import type { AgentDetail } from '@/shared/agents'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './ChatTopBar.module.css'

interface ChatTopBarProps {
  agent: AgentDetail
  /** Shown next to the author. */
  billingBadge?: ReactNode
  onBack: () => void
  onEnergy?: () => void
  onVoiceCall?: () => void
  onSettings?: () => void
}

export function ChatTopBar(props: ChatTopBarProps) {
  const { agent, billingBadge, onBack, onEnergy, onVoiceCall, onSettings } = props
  const { agentId, agentName, avatarUrl, authorHandle } = agent
  return (
    <header className={styles.bar}>
      <ChatTopBarButton icon="arrow_back_ios_new" label="返回" onTap={onBack} />
      <div className={styles.capsule}>
        <button
          type="button"
          className={styles.way}
          aria-label={agentName}
          data-testid="chat-agent"
          onClick={() => void router.push('/modelInfo', agentId)}
        />
        <span className={styles.avatar}>
          <CachedImageView src={avatarUrl} variant="thumb" eager errorView={<Icon name="face" size={22} />} />
        </span>
        <span className={styles.names}>
          <span className={styles.name}>{agentName}</span>
          <span className={styles.about}>
            <span className={styles.author}>
              <span className={styles.role}>作者：</span>
              {authorHandle.slice(1) || '未知'}
            </span>
            {billingBadge}
          </span>
        </span>
      </div>
      {onEnergy && <ChatTopBarButton icon="bolt" label="补充能量" onTap={onEnergy} />}
      {onVoiceCall && <ChatTopBarButton icon="phone_outlined" label="语音通话" onTap={onVoiceCall} />}
      {onSettings && <ChatTopBarButton icon="menu" label="聊天设置" onTap={onSettings} />}
    </header>
  )
}

interface ChatTopBarButtonProps {
  icon: IconName
  label: string
  onTap: () => void
}

export const ChatTopBarButton = ({ icon, label, onTap }: ChatTopBarButtonProps) => (
  <button type="button" className={styles.button} aria-label={label} title={label} onClick={() => onTap()}>
    <span className={styles.box}>
      <Icon name={icon} size={19} />
    </span>
  </button>
)
