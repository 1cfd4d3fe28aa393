/*
 * Draws the agent that a post refers to, with its avatar, role badge, intro and status. An
 * available agent can be opened through the router or chatted with, and one that isn't available
 * keeps its card but loses both actions. The badge and the avatar are exported and work without
 * the card.
 */
import { router, usePage } from '@/core/router'
import { chatWithAgent } from '@/shared/agents'
import type { PostAgentRef } from '@/shared/records/references'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import styles from './PostAgentCard.module.css'

/**
 * The keys match the two roles that `parsePostAgent` lets through. Other badge values become
 * undefined there, and `AgentRoleBadge` then renders nothing.
 */
const ROLES = { AUTHOR: '作者', RECOMMEND: '安利' }

/** Tells whether the post's author has created the agent or only recommends it. */
export const AgentRoleBadge = ({ role }: Pick<PostAgentRef, 'role'>) =>
  role && (
    <span className={styles.role} data-role={role} data-testid={`post-agent-badge-${role}`}>
      {ROLES[role]}
    </span>
  )

export const AgentSquareAvatar = ({ src, size }: { src: string; size: number }) => {
  // One element serves both while the picture loads and when it fails. The icon has half the
  // avatar's size, so 22 pixels in the card's avatar of 44.
  const placeholder = <Icon name="person" size={size / 2} />
  return (
    <CachedImageView
      src={src}
      variant="thumb"
      width={size}
      height={size}
      className={styles.avatar}
      placeholder={placeholder}
      errorView={placeholder}
    />
  )
}

/** The agent that a post recommends. If it isn't available, the card shows the reason and can't be tapped. */
export function PostAgentCard({ agent }: { agent: PostAgentRef }) {
  const page = usePage()
  const { agentId, available } = agent
  const chat = () =>
    void chatWithAgent({ agentId, cardType: agent.cardType, reviewState: agent.contentReviewState }, { page })
  // The button that opens the agent is an empty sibling of the texts and the chat button, because
  // HTML doesn't allow a button inside another. It therefore needs its `aria-label`.
  return (
    <div className={styles.card} data-gone={available ? undefined : ''} data-testid={`post-agent-card-${agentId}`}>
      <button
        type="button"
        className={styles.open}
        aria-label={`查看智能体 ${agent.name}`}
        disabled={!available}
        onClick={() => void router.push('/modelInfo', agentId)}
      />
      <AgentSquareAvatar src={agent.avatarUrl} size={44} />
      <div className={styles.words}>
        <p className={styles.name}>
          <span>{agent.name}</span>
          <AgentRoleBadge role={agent.role} />
        </p>
        {agent.intro && <p className={styles.intro}>{agent.intro}</p>}
        <p className={styles.status}>
          {available
            ? `${formatCompactCount(agent.connectCount)} 连接`
            : agent.unavailableReason || '这个智能体暂不可见'}
        </p>
      </div>
      {available && (
        <button type="button" className={styles.chat} data-testid="post-agent-chat" onClick={chat}>
          去聊天
        </button>
      )}
    </div>
  )
}
