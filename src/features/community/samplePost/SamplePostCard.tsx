/*
 * Draws the post itself, with its author, text, picture tiles and action bar, and supplies small
 * pieces that the comment rows reuse. The card watches the post's state, so a like goes out
 * through toggleLike and comes back as a new count and icon. The other three actions in the bar
 * only vibrate and change nothing.
 */
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { Icon, type IconName } from '@/ui/Icon'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatAge, formatMonthDay } from '@/ui/text/times'
import styles from './SamplePostCard.module.css'
import { POST_AUTHOR } from './sampleComments'
import type { SamplePostHolder } from './samplePost'
import { POST_TEXT } from './sampleTexts'

const AGES = { days: 7, date: formatMonthDay }

/**
 * Comment rows use this too, so the post and its comments tell ages by the same rules.
 */
export const sampleAge = (time: Date): string => formatAge(time, AGES)

/**
 * 1000 becomes '1.0k' and 12345 becomes '1.2万', while 999 stays as it is.
 */
export const formatLikeCount = (count: number): string => formatCompactCount(count, 'k', '万')

export const DefaultAvatar = ({ size }: { size: number }) => (
  <span className={styles.avatar} style={{ width: size, height: size }}>
    <Icon name="person" size={size * 0.55} />
  </span>
)

/**
 * React leaves out an attribute that is undefined, whereas false would be written as "false" and
 * still match a selector for its presence.
 */
export const UserBadgeChip = ({ text, compact }: { text: string; compact?: boolean }) => (
  <span className={styles.badge} data-compact={compact ? '' : undefined}>
    {text}
  </span>
)

export function SamplePostCard({ post }: { post: SamplePostHolder }) {
  const { createdAt, pictures, likeCount, liked } = useHolder(post.state)
  // toggleLike vibrates by itself, so the like button doesn't get this one.
  const touch = () => haptic('light')
  return (
    <article className={styles.card}>
      <header className={styles.header}>
        <DefaultAvatar size={48} />
        <div className={styles.words}>
          <h2>
            <b>{POST_AUTHOR.nickname}</b>
            {POST_AUTHOR.badges.map((badge) => (
              <UserBadgeChip key={badge} text={badge} />
            ))}
          </h2>
          <time>{sampleAge(createdAt)}</time>
        </div>
        <button type="button" className={styles.follow}>
          关注
        </button>
      </header>
      <p className={styles.text}>{POST_TEXT}</p>
      <PicturePlaceholders count={pictures} />
      <footer className={styles.actions}>
        <Action
          icon={liked ? 'favorite' : 'favorite_border'}
          label={formatLikeCount(likeCount)}
          active={liked}
          onTap={post.toggleLike}
        />
        <Action icon="chat_bubble_outline" label="评论" onTap={touch} />
        <Action icon="share" label="分享" onTap={touch} />
        <Action icon="bookmark_border" label="收藏" onTap={touch} />
      </footer>
    </article>
  )
}

interface ActionProps {
  icon: IconName
  label: string
  /**
   * Left undefined for plain actions, so that only the like button is announced as a toggle.
   */
  active?: boolean
  onTap: () => void
}

const Action = ({ icon, label, active, onTap }: ActionProps) => (
  <button type="button" className={styles.action} aria-pressed={active} onClick={onTap}>
    <Icon name={icon} size={20} />
    {label}
  </button>
)

/** Numbered tiles, because a sample post has no real pictures. */
function PicturePlaceholders({ count }: { count: number }) {
  if (count === 0) return null
  // One or two pictures share the full width; five make a row of three and a row of two.
  const columns = count < 3 ? count : 3
  return (
    <div
      className={styles.pictures}
      data-single={count === 1 ? '' : undefined}
      style={{ gridTemplateColumns: `repeat(${columns}, 1fr)` }}
    >
      {Array.from({ length: count }, (_, place) => {
        const number = `${place + 1}`
        return (
          <span key={number}>
            <Icon name="image" size={28} />
            {count > 1 && number}
          </span>
        )
      })}
    </div>
  )
}
