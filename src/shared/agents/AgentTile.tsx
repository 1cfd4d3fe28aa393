/*
 * Lays out an agent's picture with its chat count, name and introduction. The caller supplies
 * ready-made content for the status and the props for the review badges, and the tile only gives
 * them a place beside the count. Pin mark, status and review take no space when they are absent.
 * The tile handles no taps, and its own elements are spans because a button may not contain block
 * elements.
 */
import type { ReactNode } from 'react'
import { ReviewStatusBadges, type ReviewStatusBadgesProps } from '@/shared/contentReview/ReviewStatusBadges'
import type { CardType } from '@/shared/records/kinds'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { AgentCardBadge } from './AgentCardBadge'
import styles from './AgentTile.module.css'

interface AgentTileProps {
  name: string
  introduction: string
  avatarUrl: string
  /**
   * The plain number; the tile shortens it for display.
   */
  connectCount: number
  pinned?: boolean
  /**
   * Decides the badge after the name; a value that yields no kind shows none.
   */
  cardType?: CardType
  /** Shows more text, for grids with two columns. */
  large?: boolean
  /** Who can see the agent. Shown below the count. */
  status?: ReactNode
  /** The state of its safety check. */
  review?: ReviewStatusBadgesProps
}

/** An agent in a grid. It fills the button around it. */
export function AgentTile(props: AgentTileProps) {
  // `large` has two effects: it requests the medium picture instead of the thumbnail, and it sets
  // `data-large` for the stylesheet. The attribute is empty or left out, because React would write
  // `false` as text and a selector for the attribute would still match.
  const { name, introduction, avatarUrl, connectCount, pinned, cardType, large, status, review } = props
  return (
    <span className={styles.tile} data-large={large ? '' : undefined}>
      <CachedImageView
        src={avatarUrl}
        variant={large ? 'medium' : 'thumb'}
        className={styles.cover}
        errorView={<Icon name="broken_image" size={28} />}
      />
      <span className={styles.top}>
        <span className={styles.count}>
          <Icon name="chat_bubble" size={10} />
          {formatCompactCount(connectCount)}
        </span>
        {status}
        {review && (
          <span className={styles.review}>
            <ReviewStatusBadges {...review} />
          </span>
        )}
      </span>
      <span className={styles.bottom}>
        {pinned && (
          <span className={styles.pinned}>
            <Icon name="push_pin" size={10} />
            置顶
          </span>
        )}
        <span className={styles.title}>
          <span className={styles.name}>{name}</span>
          <AgentCardBadge cardType={cardType} textSize={9} />
        </span>
        <span className={styles.introduction}>{introduction}</span>
      </span>
    </span>
  )
}
