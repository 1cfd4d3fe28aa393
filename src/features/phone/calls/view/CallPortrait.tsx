import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './CallPortrait.module.css'

interface CallPortraitProps {
  name: string
  avatarUrl: string
  size: number
  /** somebody speaks */
  isLive?: boolean
  pulses?: boolean
}

export function CallPortrait({ name, avatarUrl, size, isLive, pulses }: CallPortraitProps) {
  const letter = (
    <span className={styles.letter} style={{ fontSize: size * 0.4 }}>
      {[...name.trim()][0] ?? 'AI'}
    </span>
  )
  return (
    <span
      className={styles.portrait}
      style={{ width: size, height: size }}
      data-live={isLive ? '' : undefined}
      data-pulses={pulses ? '' : undefined}
    >
      <CachedImageView src={avatarUrl} width="100%" height="100%" placeholder={letter} errorView={letter} />
    </span>
  )
}
