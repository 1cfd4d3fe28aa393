import type { CSSProperties } from 'react'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import styles from './GameAvatar.module.css'

interface GameAvatarProps {
  friend: { readonly name: string; readonly avatarUrl: string | undefined }
  size: number
  /** the color of the ring around it; the game's accent when left out */
  ring?: string
  /** under the first letter of the name, which then stands in for a missing picture */
  letterOn?: string
}

/** A player: round, with a ring, and a person's outline in place of a missing picture. */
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
