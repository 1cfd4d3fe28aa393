import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './DelistedAvatar.module.css'

interface DelistedAvatarProps {
  avatarUrl?: string
  name?: string
  size: number
  /** A circle if undefined. */
  cornerRadius?: number
}

/** The picture of an agent that was taken down, grey and faded. */
export function DelistedAvatar({ avatarUrl = '', name = '', size, cornerRadius }: DelistedAvatarProps) {
  const letter = graphemes(name.trim())[0]
  // rounded, because other texts also have whole sizes, for which the browser already has the font
  const plain = (
    <span className={styles.plain} style={{ fontSize: Math.round(size * 0.42) }}>
      {letter ?? <Icon name="person" size={size * 0.46} />}
    </span>
  )
  return (
    <span
      className={styles.avatar}
      style={
        {
          width: size,
          height: size,
          '--corner': cornerRadius === undefined ? '50%' : `${cornerRadius}px`,
        } as CSSProperties
      }
      data-testid="delisted-avatar"
    >
      <CachedImageView src={avatarUrl.trim()} variant="thumb" placeholder={plain} errorView={plain} />
    </span>
  )
}

export const DelistedTag = () => (
  <span className={styles.tag} data-testid="delisted-tag">
    已下架
  </span>
)
