import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { CONVERSATION_LOOKS, lookOf, slopeOf } from '@/shared/avatars/agentLooks'
import type { ConversationEntry } from '../conversationEntry'

interface ConversationFaceProps {
  entry: ConversationEntry
  size: number
}

/** The picture of an agent or group. If there is none, it shows a letter for agents and an icon for groups. */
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
