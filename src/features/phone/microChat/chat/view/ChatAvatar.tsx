import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS, slopeOf } from '@/shared/avatars/agentLooks'

interface ChatAvatarProps {
  src: string
  name: string
  size: number
  radius: number
  /** The background if there is no picture. By default it depends on the name. */
  color?: string
}

/** The picture of the agent or the user in a chat. If there is none, it shows the first letter of the name. */
export function ChatAvatar({ name, color, ...picture }: ChatAvatarProps) {
  const look = lookOf(name, MESSENGER_LOOKS)
  const ground = slopeOf(color ?? look.color, 96, 66)
  return <AgentAvatar {...picture} name={name} color={ground} icon={name.trim() ? undefined : look.icon} />
}
