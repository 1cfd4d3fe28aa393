import type { AgentDetail } from '@/shared/agents'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { showAgentCard } from './AgentCardSheet'
import styles from './AgentIntroHeader.module.css'

/** Introduces the agent above the first message. */
export const AgentIntroHeader = ({ agent }: { agent: AgentDetail }) => (
  <button type="button" className={styles.card} data-testid="agent-intro" onClick={() => showAgentCard(agent)}>
    <span className={styles.avatar}>
      <CachedImageView src={agent.avatarUrl} variant="thumb" errorView={<Icon name="auto_awesome" size={24} />} />
    </span>
    <span className={styles.texts}>
      <span className={styles.name}>{agent.agentName}</span>
      <span className={styles.introduction}>{stripHtmlMarkup(agent.introduction)}</span>
    </span>
    <span className={styles.mark}>
      <Icon name="chevron_right" size={18} />
    </span>
  </button>
)
