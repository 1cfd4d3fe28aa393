/*
 * Draws one of the user's own agents as a card, from the agent record and the page's management
 * object. The upper part and the details button share one way to the profile, the edit button and
 * the content notice share one edit callback, and the records button of the review card goes to
 * management. A removal first asks the user through askRemoval and then runs in removals, whose
 * state is keyed by agent id and tells the row which removal is under way.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MANAGED_LOOKS } from '@/shared/avatars/agentLooks'
import { IconButton, Tappable, TextButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { formatCountWan } from '@/ui/text/formatCountWan'
import { askRemoval } from './askRemoval'
import type { Management } from './FriendAgentsPage'
import styles from './ManagedAgentRow.module.css'
import { changeLabel, type ManagedAgent, type Visibility } from './managedAgent'
import { type Removal, removals } from './managedAgents'
import { ContentReviewNotice, ReviewStatusCard } from './reviewNotices'

/**
 * Has to hold an entry for each Visibility, so a new value doesn't compile until it has a badge
 * here. The hourglass of 审核中 also serves as the busy icon in RemovalButtons.
 */
const BADGES: Readonly<Record<Visibility, { icon: IconName; color: string }>> = {
  公开: { icon: 'public', color: '#10b981' },
  私密: { icon: 'lock', color: '#8b5cf6' },
  审核中: { icon: 'hourglass_top', color: 'var(--amber)' },
  审核不通过: { icon: 'error_outline', color: 'var(--error)' },
}

/**
 * Applies after duplicates are dropped: the tags a, a, b, c, d show as a, b, c. Dropping them also
 * keeps the React keys unique, since the tag itself is the key.
 */
const MOST_TAGS = 3

interface ManagedAgentRowProps {
  agent: ManagedAgent
  management: Management
}

export function ManagedAgentRow({ agent, management }: ManagedAgentRowProps) {
  const { agentId } = agent
  const openProfile = () => void router.push('/dezIVFriendInfo', agentId)
  const edit = () => void router.push('/dezIVEdit', agentId)
  return (
    <article className={styles.card} data-testid={`managed-agent-${agentId}`}>
      <Tappable className={styles.about} label={agent.name} onTap={openProfile}>
        <Head agent={agent} />
        <span className={styles.line}>
          <span className={styles.tags}>
            {agent.tags.length > 0
              ? [...new Set(agent.tags)].slice(0, MOST_TAGS).map((tag) => <em key={tag}>#{tag}</em>)
              : '未设置标签'}
          </span>
          <span className={styles.time}>
            <Icon name="schedule" size={13} />
            {changeLabel(agent)}
          </span>
        </span>
        <span className={styles.stats}>
          <Stat icon="chat_bubble_outline" color="var(--blue)" label="聊天条数" count={agent.chatCount} />
          <Stat icon="person_add_alt_1" color="var(--green)" label="添加人数" count={agent.addCount} />
        </span>
      </Tappable>
      <ReviewStatusCard agent={agent} onRecords={() => void management.openReviews(agentId)} />
      <ContentReviewNotice agent={agent} onEdit={edit} />
      <footer className={styles.actions}>
        <TextButton
          label="查看详情"
          icon="visibility"
          color="var(--deep-blue)"
          onTap={openProfile}
          testId={`agent-detail-${agentId}`}
        />
        <span />
        <IconButton icon="edit" size={20} label="编辑智能体" color="light-dark(#596273, #9aa4b5)" onTap={edit} />
        <RemovalButtons agent={agent} />
      </footer>
    </article>
  )
}

/**
 * The badge gets its color through the custom property --tone, which CSSProperties doesn't know,
 * hence the cast.
 */
function Head({ agent: { name, avatarUrl, subtitle, signature, visibility } }: { agent: ManagedAgent }) {
  const { color, icon } = lookOf(name, MANAGED_LOOKS)
  // Mixes 88% of the look's color with 12% transparency, so the card's background shines through a
  // little.
  const faint = `color-mix(in srgb, ${color} 88%, transparent)`
  return (
    <span className={styles.head}>
      <AgentAvatar src={avatarUrl} name={name} size={58} radius={18} color={faint} icon={icon} />
      <span className={styles.names}>
        <span className={styles.first}>
          <b>{name}</b>
          <span className={styles.badge} style={{ '--tone': BADGES[visibility].color } as CSSProperties}>
            <Icon name={BADGES[visibility].icon} size={12} />
            {visibility}
          </span>
        </span>
        <span>{subtitle}</span>
        <span>
          <Icon name="format_quote" size={13} style={{ display: 'inline' }} />
          {signature}
        </span>
      </span>
    </span>
  )
}

const Stat = ({ icon, color, label, count }: { icon: IconName; color: string; label: string; count: number }) => (
  <span className={styles.stat}>
    <IconTile icon={icon} color={color} size={30} />
    <span>
      {label}
      <b>{formatCountWan(count)}</b>
    </span>
  </span>
)

/**
 * The buttons appear in this order. While a removal is under way, its running text takes the place
 * of its label.
 */
const REMOVALS: readonly { removal: Removal; icon: IconName; label: string; running: string }[] = [
  { removal: 'release', icon: 'logout', label: '释放智能体', running: '正在释放' },
  { removal: 'delete', icon: 'delete_outline', label: '删除智能体', running: '正在删除' },
]

/** While one of them is running, both are disabled. */
function RemovalButtons({ agent }: { agent: ManagedAgent }) {
  // Selects this agent's entry only: undefined means that nothing is running for it, and the
  // removal of another agent leaves both buttons usable.
  const running = useHolder(removals.state, (all) => all[agent.agentId])
  const start = async (removal: Removal) => {
    // The entry in removals is set by start, not by the question, so cancelling leaves nothing to
    // clean up. The outcome is told by start itself, which is why its promise isn't awaited.
    if (await askRemoval(agent, removal)) void removals.start(agent, removal)
  }
  // Just the button whose removal is running changes its icon and label. The other one looks as
  // before but has no onTap either.
  return REMOVALS.map(({ removal, icon, label, running: runningLabel }) => (
    <IconButton
      key={removal}
      icon={running === removal ? BADGES.审核中.icon : icon}
      size={20}
      color="#d83b37"
      label={running === removal ? runningLabel : label}
      onTap={running ? undefined : () => void start(removal)}
    />
  ))
}
