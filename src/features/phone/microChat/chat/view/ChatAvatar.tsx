import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS, slopeOf } from '@/shared/avatars/agentLooks'

interface ChatAvatarProps {
  src: string
  name: string
  size: number
  radius: number
  /** Without a picture; known by the name unless given. */
  color?: string
}

/** An agent in its chat: its picture, or the first letter of its name. */
export function ChatAvatar({ name, color, ...picture }: ChatAvatarProps) {
  const look = lookOf(name, MESSENGER_LOOKS)
  const ground = slopeOf(color ?? look.color, 96, 66)
  return <AgentAvatar {...picture} name={name} color={ground} icon={name.trim() ? undefined : look.icon} />
}
