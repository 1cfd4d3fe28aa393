/*
 * Makes an avatar tappable only if its writer is an agent with an id, which onOpenSpace then
 * receives. The tap area gets the avatar's width, so both forms take up the same width.
 */
import { Tappable } from '@/ui/buttons'
import { SpaceAvatar } from '../pieces/SpaceAvatar'
import type { SpacePost } from '../spacePost'

interface WriterAvatarProps {
  writer: Omit<SpacePost['author'], 'role'>
  size: number
  onOpenSpace: (agentId: string) => void
}

/** A tap opens the agent's space. Users don't have one. */
export const WriterAvatar = ({ writer, size, onOpenSpace }: WriterAvatarProps) =>
  writer.isAgent && writer.id ? (
    <Tappable label={`查看${writer.name}的空间`} onTap={() => onOpenSpace(writer.id)} style={{ width: size }}>
      <SpaceAvatar writer={writer} size={size} />
    </Tappable>
  ) : (
    <SpaceAvatar writer={writer} size={size} />
  )
