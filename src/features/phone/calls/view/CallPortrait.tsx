import type { CSSProperties } from 'react'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './CallPortrait.module.css'

interface CallPortraitProps {
  name: string
  avatarUrl: string
  size: number
  /** The size on low screens, where the rest wouldn't fit otherwise. */
  compactSize: number
  /** The background of the first letter, which is shown if there is no picture. */
  ground: string
  /** Whether somebody is speaking. */
  isLive?: boolean
  pulses?: boolean
}

export function CallPortrait({ name, avatarUrl, size, compactSize, ground, isLive, pulses }: CallPortraitProps) {
  const letter = (
    <span className={styles.letter} style={{ background: ground }}>
      {[...name.trim()][0] ?? 'AI'}
    </span>
  )
  return (
    <span
      className={styles.portrait}
      style={{ '--full': `${size}px`, '--compact': `${compactSize}px` } as CSSProperties}
      data-live={isLive ? '' : undefined}
      data-pulses={pulses ? '' : undefined}
    >
      <CachedImageView src={avatarUrl} width="100%" height="100%" placeholder={letter} errorView={letter} />
    </span>
  )
}
