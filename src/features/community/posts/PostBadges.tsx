/*
 * Shows a post's marks, each decided by its own field, so a post can be pinned, private and
 * waiting for review at once.
 */
import { Icon } from '@/ui/Icon'
import styles from './PostBadges.module.css'
import type { CommunityPost } from './post'

/**
 * The exact comparison with `PENDING_REVIEW` works because `parsePost` trims the status and turns
 * it into upper case.
 */
export const PostBadges = ({ post }: { post: CommunityPost }) => (
  <>
    {post.official && <span className={styles.official}>官方</span>}
    {post.pinned && (
      <span className={styles.pinned}>
        <Icon name="push_pin" size={10} />
        置顶
      </span>
    )}
    {post.private && (
      <span className={styles.state} data-testid="post-private-badge">
        <Icon name="lock" size={10} />
        仅自己可见
      </span>
    )}
    {post.reviewStatus === 'PENDING_REVIEW' && (
      <span className={`${styles.state} ${styles.pending}`} data-testid="post-pending-review-badge">
        <Icon name="schedule" size={10} />
        审核中
      </span>
    )}
  </>
)
