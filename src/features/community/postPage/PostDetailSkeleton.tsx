/*
 * Fills the detail page while the post is loading, in the order of the real content: author, text,
 * picture, actions and comments.
 */
import { CommentsSkeleton } from '@/shared/comments/CommentsSkeleton'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import styles from './PostDetailSkeleton.module.css'

/**
 * Takes no props, so it reserves room for a picture even if the post turns out to have none. The
 * text lines shrink with the card: at 200px, the second is 200px wide and the third 140px.
 */
export const PostDetailSkeleton = () => (
  <>
    <div className={styles.card}>
      <div className={styles.author}>
        <SkeletonBox width={44} height={44} shape="circle" />
        <div>
          <SkeletonBox width={100} height={14} cornerRadius={4} />
          <SkeletonBox width={60} height={10} cornerRadius={4} />
        </div>
      </div>
      <SkeletonBox height={14} cornerRadius={4} />
      <SkeletonBox width="min(260px, 100%)" height={14} cornerRadius={4} />
      <SkeletonBox width="min(180px, 70%)" height={14} cornerRadius={4} />
      <div className={styles.picture}>
        <SkeletonBox height={180} />
      </div>
      <div className={styles.actions}>
        <SkeletonBox width={60} height={20} cornerRadius={10} />
        <SkeletonBox width={60} height={20} cornerRadius={10} />
      </div>
    </div>
    <CommentsSkeleton />
  </>
)
