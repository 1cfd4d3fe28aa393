/*
 * Draws the avatar and the like, comment and share buttons of a card. The avatar and the comment
 * button open pages through the router, sharing opens a sheet, and a like is handed to the caller.
 * The rail has no state of its own: the counts come from the card, the heart from the shared
 * flags.
 */
import { useFlag } from '@/core/flagChanges'
import { router } from '@/core/router'
import { type AgentCard, agentLikes } from '@/shared/agents'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './ActionRail.module.css'
import { openCardShareSheet } from './poster/AgentPosterSheet'

interface ActionRailProps {
  card: AgentCard
  onLike: () => void
}

/** The actions at the right edge of an agent's card. */
export function ActionRail({ card, onLike }: ActionRailProps) {
  const { agentId, agentName, avatarUrl = '', likeCount, commentCount } = card
  // The heart doesn't depend on the card object, so a like given on another page fills it too.
  const { on: isLiked } = useFlag(agentLikes, agentId, false)
  return (
    <div className={styles.rail}>
      <button
        type="button"
        className={styles.avatar}
        aria-label={`${agentName}的资料`}
        onClick={() => void router.push('/modelInfo', agentId)}
      >
        <CachedImageView src={avatarUrl} variant="thumb" eager />
      </button>
      <RailActionButton
        icon={isLiked ? 'favorite' : 'favorite_border'}
        name="喜欢"
        label={likeCount}
        isActive={isLiked}
        onTap={onLike}
      />
      <RailActionButton
        icon="chat_bubble_outline"
        name="评论"
        label={commentCount}
        onTap={() => void router.push('/agentComment', agentId)}
      />
      <RailActionButton icon="share" name="分享" label="分享" onTap={() => void openCardShareSheet(card)} />
    </div>
  )
}

interface RailActionButtonProps {
  icon: IconName
  /** for screen readers, as the label may be a number */
  name: string
  label: string
  isActive?: boolean
  onTap: () => void
}

/**
 * A label equal to the name is read out once, while a count is added to it: 8 likes give '喜欢 8'.
 * The label is also the key of its span, so a new count creates a new element, which restarts any
 * CSS animation on it.
 */
function RailActionButton({ icon, name, label, isActive = false, onTap }: RailActionButtonProps) {
  return (
    <button
      type="button"
      className={styles.action}
      aria-label={name === label ? name : `${name} ${label}`}
      data-active={isActive || undefined}
      onClick={onTap}
    >
      <span className={styles.symbol}>
        <Icon name={icon} size={22} />
      </span>
      <span key={label} className={styles.label}>
        {label}
      </span>
    </button>
  )
}
