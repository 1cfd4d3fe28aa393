import { useState } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { Icon } from '@/ui/Icon'
import styles from './TitleBadge.module.css'
import { titleBadgeStyle, type UserTitle } from './userTitle'

interface TitleBadgeProps {
  title: UserTitle
  /** smaller, for rows with small names */
  compact?: boolean
}

export function TitleBadge({ title, compact }: TitleBadgeProps) {
  const { text, background, border } = titleBadgeStyle(title)
  return (
    <span
      className={styles.badge}
      data-compact={compact ? '' : undefined}
      style={{ color: text, background, borderColor: border }}
      data-testid="title-badge"
    >
      <TitlePicture key={title.image} image={title.image} size={compact ? 16 : 21} />
      <span className={styles.name}>{title.name}</span>
    </span>
  )
}

/** The title's picture, or an icon if there is none. */
function TitlePicture({ image, size }: { image: string; size: number }) {
  const address = assetUrl(image)
  const [failed, setFailed] = useState(false)
  if (!address || failed) return <Icon name="workspace_premium" size={size} />
  return (
    <img
      className={styles.picture}
      src={address}
      width={size}
      height={size}
      alt=""
      draggable={false}
      onError={() => setFailed(true)}
    />
  )
}
