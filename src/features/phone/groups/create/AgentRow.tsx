/*
 * Draws a friend as a button in the list of agents to choose from, and the picture tile that the
 * strip of chosen agents uses too. The row keeps no state: whether it is chosen or faded comes
 * from the parent, and a tap is only passed on.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS } from '@/shared/avatars/agentLooks'
import type { MicroChatFriend } from '@/shared/microChat/records/contacts'
import { Icon } from '@/ui/Icon'
import styles from './AgentRow.module.css'

interface AgentRowProps {
  friend: MicroChatFriend
  isChosen: boolean
  /** True if the group is full. A tap then only shows a message. */
  isFaded: boolean
  /**
   * Also called while the row is faded, because the button isn't disabled. The receiver must
   * therefore check the limit itself.
   */
  onTap: () => void
}

export const AgentRow = ({ friend, isChosen, isFaded, onTap }: AgentRowProps) => (
  <button
    type="button"
    className={styles.row}
    aria-pressed={isChosen}
    data-faded={isFaded ? '' : undefined}
    data-testid="create-group-agent"
    onClick={() => onTap()}
  >
    <span className={styles.avatar}>
      <FriendTile friend={friend} size={54} radius={19} />
    </span>
    <span className={styles.words}>
      <strong>{friend.name}</strong>
      <span>{friend.signature || '智能体好友'}</span>
      <em>智能体</em>
    </span>
    <span className={styles.mark}>
      <Icon name={isChosen ? 'check' : 'add'} size={18} />
    </span>
  </button>
)

/**
 * The look is derived from the name, so a friend has the same one in the list and in the strip,
 * whatever the size.
 */
export const FriendTile = ({ friend, ...shape }: { friend: MicroChatFriend; size: number; radius: number }) => (
  <AgentAvatar {...shape} src={friend.avatarUrl} name={friend.name} {...lookOf(friend.name, MESSENGER_LOOKS)} />
)
