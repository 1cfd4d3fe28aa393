/*
 * Draws one recommended agent as a single tappable card with its names, introduction, tags and
 * counts. It keeps no state, and the caller decides through `onTap` what a tap opens.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { formatCountWan } from '@/ui/text/formatCountWan'
import { STRANGER_LOOK } from '../pieces/strangerLook'
import styles from './DiscoverAgentCard.module.css'
import type { DiscoverAgent } from './discoverAgent'

/**
 * Further tags are dropped without a hint: of five tags, the first three appear, in the order
 * given.
 */
const MOST_TAGS = 3

/**
 * Each tag is its own React key, so the tags shown must differ from one another. Without tags
 * their row is left out entirely, so that no empty element remains in the card.
 */
export const DiscoverAgentCard = ({ agent, onTap }: { agent: DiscoverAgent; onTap: () => void }) => (
  <Tappable className={styles.card} onTap={onTap}>
    <span className={styles.head}>
      <AgentAvatar src={agent.avatarUrl} name={agent.name} size={56} radius={19} {...STRANGER_LOOK} />
      <span className={styles.names}>
        <b>{agent.name}</b>
        <span>{agent.subtitle}</span>
      </span>
      <Icon name="chevron_right" size={20} />
    </span>
    <span className={styles.introduction}>{agent.introduction}</span>
    {agent.tags.length > 0 && (
      <span className={styles.tags}>
        {agent.tags.slice(0, MOST_TAGS).map((tag) => (
          <em key={tag}>{tag}</em>
        ))}
      </span>
    )}
    <span className={styles.counts}>
      <Icon name="chat_bubble_outline" size={15} />
      {formatCountWan(agent.chatCount)} 次聊天
      <i />
      <Icon name="person_add_alt_1" size={15} />
      {formatCountWan(agent.addCount)} 人添加
    </span>
  </Tappable>
)
