/*
 * Draws the rows and cards that the contacts page is built from. `FriendRows` and `GroupRows` map
 * their records to the same private `Row`, which knows nothing about friends or groups. No state
 * is kept and nothing is opened here: taps are passed up through the callbacks, and the page
 * decides where they lead.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS } from '@/shared/avatars/agentLooks'
import type { MicroChatFriend, MicroChatGroup } from '@/shared/microChat/records/contacts'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import styles from './rows.module.css'

interface RowProps {
  name: string
  text: string
  /**
   * Undefined if the contact has no picture; the avatar then has the name, colour and icon to go
   * by.
   */
  avatarUrl: string | undefined
  /** shown instead of the first letter of the name */
  icon?: IconName
  onTap: () => void
}

/**
 * The colour of the avatar is looked up by name, so the same name gets the same colour in both
 * lists, and renaming a contact can change it.
 */
const Row = ({ name, text, avatarUrl, icon, onTap }: RowProps) => (
  <li className={styles.item}>
    <Tappable className={styles.row} onTap={onTap}>
      <AgentAvatar src={avatarUrl} name={name} size={52} color={lookOf(name, MESSENGER_LOOKS).color} icon={icon} />
      <span className={styles.words}>
        <b>{name}</b>
        <span>{text}</span>
      </span>
      <Icon name="chevron_right" size={20} />
    </Tappable>
  </li>
)

interface FriendRowsProps {
  friends: readonly MicroChatFriend[]
  /**
   * Gets the whole record, because the page needs more than the id to introduce the friend to the
   * chat.
   */
  onOpen: (friend: MicroChatFriend) => void
}

/**
 * The `agentId` is the React key and must be unique in the list. The fallback uses `||`, so that
 * an empty introduction is replaced as well as a missing one.
 */
export const FriendRows = ({ friends, onOpen }: FriendRowsProps) => (
  <ul className={styles.card}>
    {friends.map((friend) => (
      <Row
        key={friend.agentId}
        name={friend.name}
        text={friend.introduction || '暂无介绍'}
        avatarUrl={friend.avatarUrl}
        onTap={() => onOpen(friend)}
      />
    ))}
  </ul>
)

interface GroupRowsProps {
  groups: readonly MicroChatGroup[]
  /**
   * Gets the name too, because the page puts both into the route of the group.
   */
  onOpen: (id: string, name: string) => void
}

/**
 * The subtitle is shown as it is, without a fallback text, and the fixed icon takes the place of
 * the first letter.
 */
export const GroupRows = ({ groups, onOpen }: GroupRowsProps) => (
  <ul className={styles.card}>
    {groups.map(({ id, name, subtitle, avatarUrl }) => (
      <Row key={id} name={name} text={subtitle} avatarUrl={avatarUrl} icon="groups" onTap={() => onOpen(id, name)} />
    ))}
  </ul>
)

interface NoRowsCardProps {
  icon: IconName
  title: string
  hint: string
}

/**
 * Stands in for a whole list and shares its card style, so that an empty section keeps the look of
 * a filled one.
 */
export const NoRowsCard = ({ icon, title, hint }: NoRowsCardProps) => (
  <div className={`${styles.card} ${styles.none}`}>
    <Icon name={icon} size={30} color="var(--accent)" />
    <b>{title}</b>
    <span>{hint}</span>
  </div>
)

/** Links to the discovery page and to the friend requests. */
export const EntryCards = ({ onDiscover, onRequests }: { onDiscover: () => void; onRequests: () => void }) => (
  <div className={styles.entries}>
    <Tappable className={styles.discover} onTap={onDiscover}>
      <span className={styles.emblem}>
        <Icon name="explore" size={24} />
      </span>
      <span className={styles.words}>
        <b>发现有趣的人</b>
        <span>去智能体广场看看，找到新的聊天伙伴</span>
      </span>
      <span className={styles.arrow}>
        <Icon name="arrow_forward" size={16} />
      </span>
    </Tappable>
    <Tappable className={`${styles.card} ${styles.requests}`} onTap={onRequests}>
      <IconTile icon="verified_user" color="var(--accent)" size={44} />
      <span className={styles.words}>
        <b>验证消息</b>
        <span>查看发送过的好友申请</span>
      </span>
      <Icon name="chevron_right" size={20} />
    </Tappable>
  </div>
)
