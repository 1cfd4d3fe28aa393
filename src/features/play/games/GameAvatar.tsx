import type { CSSProperties } from 'react'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import styles from './GameAvatar.module.css'

interface GameAvatarProps {
  friend: { readonly name: string; readonly avatarUrl: string | undefined }
  size: number
  /** the color of the ring, by default the game's accent */
  ring?: string
  /** if this is set, a missing picture is replaced by the name's first letter on this color */
  letterOn?: string
}

export const GameAvatar = ({ friend, size, ring, letterOn }: GameAvatarProps) => (
  <span className={styles.ring} style={ring ? ({ '--ring': ring } as CSSProperties) : undefined}>
    <AgentAvatar
      src={friend.avatarUrl}
      name={friend.name}
      size={size - 4}
      color={letterOn ?? 'var(--raised-high)'}
      icon={letterOn ? undefined : 'person'}
      nameless="客"
    />
  </span>
)
