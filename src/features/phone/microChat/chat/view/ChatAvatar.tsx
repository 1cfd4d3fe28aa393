import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS } from '@/shared/avatars/agentLooks'

interface ChatAvatarProps {
  src: string
  name: string
  size: number
  radius: number
}

/** An agent in its chat: its picture, or the first letter of its name. */
export function ChatAvatar({ name, ...picture }: ChatAvatarProps) {
  const { color, icon } = lookOf(name, MESSENGER_LOOKS)
  return <AgentAvatar {...picture} name={name} color={color} icon={name.trim() ? undefined : icon} />
}
