/*
 * Shows a writer's picture with the same fallback look everywhere in the space, and scales the
 * corner radius with the size, so 46 gives about 13.5.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import type { SpacePost } from '../spacePost'

interface SpaceAvatarProps {
  writer: Pick<SpacePost['author'], 'name' | 'avatarUrl'>
  size: number
}

export const SpaceAvatar = ({ writer: { name, avatarUrl }, size }: SpaceAvatarProps) => (
  <AgentAvatar
    src={avatarUrl}
    name={name}
    size={size}
    radius={size / 3.4}
    color="linear-gradient(135deg, #07c160, #4f8cff)"
    nameless="友"
  />
)
