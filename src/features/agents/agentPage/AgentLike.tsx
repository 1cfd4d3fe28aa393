/*
 * Shows an agent's likes in two places, as a button and as one of three statistics. Both read the
 * like through `useLike`, which combines the loaded detail with the shared `agentLikes` state. A
 * tap goes to `agent.toggleLike`, and the change comes back through that shared state, so heart
 * and count stay in step in both places.
 */
import { countWithFlag, useFlag } from '@/core/flagChanges'
import { type AgentDetail, agentLikes } from '@/shared/agents'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './AgentLike.module.css'
import { statCountText } from './agentWords'
import type { OpenedAgent } from './openedAgent'

function useLike({ agentId, liked, likeCount }: AgentDetail) {
  const { on, busy } = useFlag(agentLikes, agentId, liked)
  // The count was loaded together with `liked`, so it fits that flag and not necessarily the
  // current one. Passing both flags lets the count follow a change made since.
  return { isLiked: on, busy, count: statCountText(countWithFlag(likeCount, liked, on)) }
}

export function AgentLikeButton({ agent, detail }: { agent: OpenedAgent; detail: AgentDetail }) {
  // While a change is under way, the button has no click handler, so a second tap can't start
  // another one. `toggleLike` gets the present state, not the wanted one.
  const { isLiked, busy, count } = useLike(detail)
  return (
    <button
      type="button"
      className={styles.like}
      aria-label={`喜欢 ${count}`}
      aria-pressed={isLiked}
      aria-busy={busy}
      onClick={busy ? undefined : () => void agent.toggleLike(isLiked)}
    >
      <Icon name={isLiked ? 'favorite' : 'favorite_border'} size={18} className={styles.heart} />
      {count}
      {busy && <Spinner size={12} color="currentColor" />}
    </button>
  )
}

export function AgentStatsRow({ detail }: { detail: AgentDetail }) {
  const { isLiked, count } = useLike(detail)
  return (
    <dl className={styles.stats}>
      <StatItem icon="link" color="var(--accent-light)" label="连接量" value={statCountText(detail.connectCount)} />
      <StatItem icon="forum" color="var(--mint)" label="对话数" value={statCountText(detail.chatCount)} />
      <StatItem icon={isLiked ? 'favorite' : 'favorite_border'} color="var(--rose)" label="点赞量" value={count} />
    </dl>
  )
}

const StatItem = (props: { icon: IconName; color: string; label: string; value: string }) => (
  <div>
    <Icon name={props.icon} size={18} color={props.color} />
    <dd>{props.value}</dd>
    <dt>{props.label}</dt>
  </div>
)
