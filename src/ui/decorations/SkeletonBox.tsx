import styles from './SkeletonBox.module.css'

interface SkeletonBoxProps {
  /** the whole width of its place when left out */
  width?: number | string
  height: number | string
  cornerRadius?: number
  shape?: 'rectangle' | 'circle'
}

/** Stands where something will appear while it loads; a light band crosses it. */
export const SkeletonBox = ({ width, height, cornerRadius = 8, shape = 'rectangle' }: SkeletonBoxProps) => (
  <div
    className={styles.box}
    style={{ width: width ?? '100%', height, borderRadius: shape === 'circle' ? '50%' : cornerRadius }}
  />
)
