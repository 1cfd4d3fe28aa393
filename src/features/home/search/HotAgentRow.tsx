/*
 * Renders a row of the ranked list of hot agents, and the grey row that stands in for it. The
 * whole row is one tap target that opens the agent by its id and card type. The colour behind the
 * picture is derived from the picture's address, so it needs no further data.
 */
import { openAgentEntry } from '@/shared/agents'
import { avatarPlaceholderColor } from '@/shared/avatars/avatarPlaceholderColor'
import { Tappable } from '@/ui/buttons'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import styles from './HotAgentRow.module.css'
import type { HotAgent } from './records'

/** `rank` counts from 1. The first three rows are highlighted. */
export function HotAgentRow({ agent, rank }: { agent: HotAgent; rank: number }) {
  // `rank` is printed for every row, but goes into `data-rank` just for 1 to 3. From rank 4 on the
  // attribute is missing, so styles can select the highlighted rows by its presence.
  const { agentId, agentName, avatarUrl, motto, searchCount, cardType } = agent
  return (
    <Tappable className={styles.row} onTap={() => openAgentEntry(agentId, cardType)} testId={`hot-agent-${rank}`}>
      <span className={styles.content} data-rank={rank <= 3 ? rank : undefined}>
        <CachedImageView
          src={avatarUrl}
          variant="thumb"
          width={48}
          height={48}
          className={styles.picture}
          style={{ background: avatarPlaceholderColor(avatarUrl) }}
        />
        <span className={styles.words}>
          <span className={styles.title}>
            <span className={styles.name}>{agentName}</span>
            <span className={styles.kind}>智能体</span>
          </span>
          <span className={styles.motto}>{motto}</span>
          <span className={styles.count}>
            <Icon name="local_fire_department" size={13} color="#ff9a4d" />
            {formatCompactCount(searchCount)}
          </span>
        </span>
        <span className={styles.rank}>{rank}</span>
      </span>
    </Tappable>
  )
}

/**
 * The sizes are written out here and not shared with HotAgentRow, so a change to that layout has
 * to be carried over by hand.
 */
export const HotAgentSkeletonRow = () => (
  <div className={styles.skeleton}>
    <SkeletonBox width={28} height={20} />
    <SkeletonBox width={40} height={40} cornerRadius={12} />
    <div className={styles.bars}>
      <SkeletonBox width={100} height={14} />
      <SkeletonBox width={160} height={10} />
    </div>
  </div>
)
