import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import styles from './CommentsSkeleton.module.css'

/** Placeholders while the first comments are loading. */
export const CommentsSkeleton = () => (
  <div className={styles.list} role="status" aria-label="加载中">
    {[1, 2, 3, 4, 5].map((place) => (
      <div key={place} className={styles.comment}>
        <SkeletonBox width={36} height={36} shape="circle" />
        <div className={styles.words}>
          <SkeletonBox width={100} height={12} cornerRadius={4} />
          <SkeletonBox height={12} cornerRadius={4} />
          <SkeletonBox width="min(180px, 80%)" height={12} cornerRadius={4} />
        </div>
      </div>
    ))}
  </div>
)
