import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './AgentAvatar.module.css'
import type { AgentLook } from './agentLooks'

interface AgentAvatarProps extends AgentLook {
  src: string | undefined
  name: string
  size: number
  /** The radius of the corners. Without it, the picture is round. */
  radius?: number
  /** Shown instead of the first letter if the name is empty. */
  nameless?: string
}

/**
 * An agent's picture. While it loads, or if there is none, this shows a color with an icon or the name's first letter:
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
