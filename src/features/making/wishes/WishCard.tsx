/*
 * Draws one wish with its author, status, text, official reply and support button. The card keeps
 * no state: taps go to the callbacks, and a changed count or heart appears when the board passes
 * in an updated wish.
 */
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { ActionButton, IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './WishCard.module.css'
import { type FeatureWish, formatWishTime } from './wish'

/**
 * Any status without an entry is shown as 已收集. That includes 'OPEN', which `readFeatureWish` fills
 * in when the service sends none.
 */
const STATUSES: Record<string, string> = { PICKED: '已采纳', BUILDING: '进行中', DONE: '已实现' }

interface WishCardProps {
  wish: FeatureWish
  /**
   * True while a support request for this wish is running. It concerns the support button only.
   */
  isBusy: boolean
  onSupport: () => void
  /**
   * Undefined hides the delete button. The property isn't optional, so whoever uses the card has
   * to decide.
   */
  onRemove: (() => void) | undefined
}

/**
 * With a count of 0 the button reads 期待 instead of a number. With 3 supporters including the user
 * it shows 3 and a filled heart, and its label reads 已期待，共 3 人.
 */
export function WishCard({ wish, isBusy, onSupport, onRemove }: WishCardProps) {
  const { userId, userName, avatarUrl, frameId, frameUrl, userTitle, isSupported, supportCount } = wish
  return (
    <article className={styles.card}>
      <header className={styles.head}>
        <AuthorLink userId={userId} name={userName}>
          <FramedAvatar src={avatarUrl} size={42} frameId={frameId} frameUrl={frameUrl} />
        </AuthorLink>
        <div className={styles.author}>
          <p>
            <b>{userName}</b>
            {userTitle && <TitleBadge title={userTitle} compact />}
          </p>
          <small>{formatWishTime(wish.createTime)}</small>
        </div>
        <span className={styles.status} data-status={wish.status}>
          {STATUSES[wish.status] ?? '已收集'}
        </span>
        {onRemove && <IconButton icon="delete_outline" size={19} label="删除愿望" onTap={onRemove} />}
      </header>
      <span className={styles.category}>{wish.category}</span>
      <h2>{wish.title}</h2>
      <p className={styles.content}>{wish.content}</p>
      {wish.officialReply && (
        <section className={styles.reply}>
          <h3>
            <Icon name="verified" size={15} />
            官方回复
            {wish.officialReplyTime && <small>{formatWishTime(wish.officialReplyTime)}</small>}
          </h3>
          <p>{wish.officialReply}</p>
        </section>
      )}
      <ActionButton
        className={styles.support}
        label={isSupported ? `已期待，共 ${supportCount} 人` : '期待'}
        busy={isBusy}
        spinnerSize={14}
        onTap={onSupport}
        testId={`support-wish-${wish.id}`}
      >
        <span data-supported={isSupported ? '' : undefined}>
          <Icon name={isSupported ? 'favorite' : 'favorite_border'} size={18} />
          {supportCount === 0 ? '期待' : supportCount}
        </span>
      </ActionButton>
    </article>
  )
}
