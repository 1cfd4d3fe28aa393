import styles from './SkeletonBox.module.css'

interface SkeletonBoxProps {
  /** the full width when left out */
  width?: number | string
  height: number | string
  cornerRadius?: number
  shape?: 'rectangle' | 'circle'
}

/** A placeholder for content that is loading, with a moving band of light. */
export const SkeletonBox = ({ width, height, cornerRadius = 8, shape = 'rectangle' }: SkeletonBoxProps) => (
  <div
    className={styles.box}
    style={{ width: width ?? '100%', height, borderRadius: shape === 'circle' ? '50%' : cornerRadius }}
  />
)
