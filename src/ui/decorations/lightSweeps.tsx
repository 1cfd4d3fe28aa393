import { type ReactNode, useState } from 'react'
import styles from './lightSweeps.module.css'

/** A soft band that crosses the button it lies in, within the button's shape, again and again. */
export const ShimmerSweepPainter = () => <span className={styles.shimmer} />

interface AvatarFrameShineProps {
  /** key, address and size of the frame, joined by ":" */
  identity: string
  /** the same frame picture that it lies over */
  children: ReactNode
}

/** Light over a still avatar frame. It comes again and again; a frame that was changed gets one sweep, then rests. */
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
