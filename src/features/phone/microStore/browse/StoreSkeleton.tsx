/*
 * Draws placeholder boxes while products load: two wide bars, a short heading and a grid of four
 * cards. The grid is also exported alone, for pages that list only products.
 */
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import styles from './StoreSkeleton.module.css'

const ProductCardSkeleton = () => (
  <div className={styles.card}>
    <div className={styles.picture}>
      <SkeletonBox height="100%" />
    </div>
    <SkeletonBox height={13} cornerRadius={4} />
    <SkeletonBox width="22vw" height={11} cornerRadius={4} />
    <SkeletonBox width={74} height={15} cornerRadius={4} />
  </div>
)

/**
 * The label and role sit on the grid, so loading is announced wherever the grid is used alone.
 */
export const ProductGridSkeleton = () => (
  <div className={styles.grid} role="progressbar" aria-label="加载中">
    <ProductCardSkeleton />
    <ProductCardSkeleton />
    <ProductCardSkeleton />
    <ProductCardSkeleton />
  </div>
)

/** The browse tab while it loads for the first time. */
export const StoreSkeleton = () => (
  <div className={styles.page}>
    <SkeletonBox height={72} cornerRadius={16} />
    <SkeletonBox height={72} cornerRadius={16} />
    <SkeletonBox width="33%" height={18} />
    <ProductGridSkeleton />
  </div>
)
