import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { CONVERSATION_LOOKS, lookOf } from '@/shared/avatars/agentLooks'
import type { ConversationEntry } from '../conversationEntry'

interface ConversationFaceProps {
  entry: ConversationEntry
  size: number
}

/** Whom one talks with there. A group has no letter but a sign of its own. */
export function ConversationFace({ entry: { name, avatarUrl, isGroup }, size }: ConversationFaceProps) {
  const { color } = lookOf(name, CONVERSATION_LOOKS)
  const ground = `linear-gradient(135deg, color-mix(in srgb, ${color} 95%, transparent), color-mix(in srgb, ${color} 65%, transparent))`
  return (
    <AgentAvatar
      src={avatarUrl}
      name={name}
      size={size}
      radius={size * 0.26}
      color={ground}
      icon={isGroup ? 'groups' : undefined}
    />
  )
}
