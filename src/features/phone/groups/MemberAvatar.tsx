/*
 * Draws a group member's avatar, with a look picked by name and a person icon if the name is
 * blank.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MEMBER_LOOKS } from '@/shared/avatars/agentLooks'

export const MemberAvatar = ({ name, avatarUrl }: { name: string; avatarUrl: string }) => (
  <AgentAvatar
    src={avatarUrl}
    name={name}
    size={44}
    radius={14}
    {...lookOf(name, MEMBER_LOOKS)}
    icon={name.trim() ? undefined : 'person'}
  />
)
