import { type ReactNode, useState } from 'react'
import styles from './lightSweeps.module.css'

/** A soft band of light that crosses a button again and again, clipped to the button's shape. */
export const ShimmerSweepPainter = () => <span className={styles.shimmer} />

interface AvatarFrameShineProps {
  /** key, address and size of the frame, joined by ":" */
  identity: string
  /** the same frame picture as below */
  children: ReactNode
}

/** A light that sweeps over an avatar frame again and again. After the frame was changed there is only one sweep. */
export function AvatarFrameShine({ identity, children }: AvatarFrameShineProps) {
  const [first] = useState(identity)
  const [changed, setChanged] = useState(false)
  if (identity !== first && !changed) setChanged(true)
  return (
    <span key={identity} className={styles.frameShine} data-once={changed ? '' : undefined}>
      <span className={styles.band}>
        <span className={styles.shape}>{children}</span>
      </span>
    </span>
  )
}
