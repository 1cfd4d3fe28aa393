/*
 * Draws one agent of the ranking as a row with two separate targets: the wide part opens the
 * agent's own page, the button at the end its activity board. Both need the agent's id, so with an
 * empty `agentId` neither gets a handler and the row is only text. The row keeps no state.
 */
import { router } from '@/core/router'
import { openActivityBoard } from '@/features/agents/activityBoard'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { IconButton, Tappable } from '@/ui/buttons'
import styles from './MicroChatRankRow.module.css'
import type { RankedAgent } from './rankedAgent'

/** The colors of the first three places. */
const MEDALS = ['#ffc53d', '#bfc6d1', '#e0a06a']

/** An agent in the ranking. The button at the end shows which users talk with it most. */
export function MicroChatRankRow({ agent }: { agent: RankedAgent }) {
  const { agentId, rank, name, avatarUrl, authorName, activity } = agent
  // Places count from 1 and the array from 0: rank 1 takes the first color and rank 3 the last.
  // Rank 4, or the unknown rank 0 with index -1, gives undefined, which drops both the color and
  // the medal attribute.
  const medal = MEDALS[rank - 1]
  const openAgent = () => void router.push('/dezIVFriendInfo', agentId)
  const openBoard = () => void openActivityBoard({ agentId, name, avatarUrl })
  return (
    <div className={styles.row}>
      <Tappable className={styles.open} testId={`sim-rank-row-${agentId}`} onTap={agentId ? openAgent : undefined}>
        <span className={styles.rank} data-medal={medal ? '' : undefined} style={{ color: medal }}>
          {rank}
        </span>
        <AgentAvatar src={avatarUrl} name="" nameless="" size={44} color="var(--phone-tag-background)" />
        <span className={styles.words}>
          <strong className={styles.name}>{name || '未命名'}</strong>
          <span className={styles.author}>{authorName && `作者 ${authorName}`}</span>
        </span>
        <span className={styles.activity}>
          <strong>{activity}</strong>
          活跃
        </span>
      </Tappable>
      <IconButton
        icon="leaderboard"
        label="ta 的活跃榜"
        size={20}
        color="var(--phone-secondary-text)"
        testId={`sim-rank-board-${agentId}`}
        onTap={agentId ? openBoard : undefined}
      />
    </div>
  )
}
