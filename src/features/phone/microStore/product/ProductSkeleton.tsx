import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import styles from './ProductDetailPage.module.css'

export const ProductSkeleton = () => (
  <div role="progressbar" aria-label="加载中">
    <SkeletonBox height="clamp(240px, 100cqw, 420px)" cornerRadius={0} />
    <div className={styles.sections}>
      <SkeletonBox height={132} cornerRadius={16} />
      <SkeletonBox height={72} cornerRadius={16} />
      <SkeletonBox height={150} cornerRadius={16} />
    </div>
  </div>
)
