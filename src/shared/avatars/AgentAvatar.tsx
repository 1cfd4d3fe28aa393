import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './AgentAvatar.module.css'
import type { AgentLook } from './agentLooks'

interface AgentAvatarProps extends AgentLook {
  src: string | undefined
  name: string
  size: number
  /** Of the corners; a circle without it. */
  radius?: number
  /** Stands in place of the letter when there is no name. */
  nameless?: string
}

/**
 * An agent's picture; until it is there, or when there is none, a color with an icon or the first letter of the name:
 * `<AgentAvatar src={avatarUrl} name={name} size={44} {...lookOf(name, MESSENGER_LOOKS)} />`
 */
export function AgentAvatar({ src, name, size, radius, color, icon, nameless = '?' }: AgentAvatarProps) {
  const placeholder = (
    <span className={styles.placeholder} style={{ background: color, fontSize: size * 0.42 }} aria-hidden>
      {icon ? <Icon name={icon} size={size * 0.54} /> : (graphemes(name.trim())[0] ?? nameless)}
    </span>
  )
  return (
    <CachedImageView
      src={src ?? ''}
      variant="thumb"
      width={size}
      height={size}
      style={{ borderRadius: radius ?? '50%' }}
      placeholder={placeholder}
      errorView={placeholder}
    />
  )
}
