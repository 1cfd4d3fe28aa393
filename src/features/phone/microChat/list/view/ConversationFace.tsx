import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { CONVERSATION_LOOKS, lookOf, slopeOf } from '@/shared/avatars/agentLooks'
import type { ConversationEntry } from '../conversationEntry'

interface ConversationFaceProps {
  entry: ConversationEntry
  size: number
}

/** Whom one talks with there. A group has no letter but a sign of its own. */
export function ConversationFace({ entry: { name, avatarUrl, isGroup }, size }: ConversationFaceProps) {
  const { color } = lookOf(name, CONVERSATION_LOOKS)
  return (
    <AgentAvatar
      src={avatarUrl}
      name={name}
      size={size}
      radius={size * 0.26}
      color={slopeOf(color, 95, 65)}
      icon={isGroup ? 'groups' : undefined}
    />
  )
}
