/*
 * Draws one entry of a group chat, and the row that is shown while agents are writing. The message
 * decides the form: a plain notice, a row of the user, or a row of a member. Both kinds of row put
 * the words into the same bubble, and a long press on it opens the message menu. Names and
 * pictures come from the message first and from the shared look second, so that a message can keep
 * its sender after the agent has left the group. A tap on a face goes through the chat object,
 * which decides what opens.
 */
import { memo } from 'react'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { lookOf, MESSENGER_LOOKS } from '@/shared/avatars/agentLooks'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { deliveryStatusLabel, isTimeLine } from '@/shared/microChat/records/messageKinds'
import { messageWords } from '@/shared/microChat/records/messageWords'
import { WritingDots } from '@/shared/microChat/WritingDots'
import { BubbleTailPainter } from '@/ui/decorations/lineIcons'
import { useLongPress } from '@/ui/useLongPress'
import type { GroupMember } from '../group'
import styles from './GroupMessageRow.module.css'
import { type GroupChat, isStored, isWaiting } from './groupChat'
import { openMessageMenu } from './messageMenu'

const AVATAR_SIZE = 42

/** Shared by all rows. It must stay the same object until something changes, or all rows would render again. */
export interface GroupLook {
  /**
   * Looked up with the sender id of a message. The typing row also relies on the order of the map,
   * because it takes the first available members.
   */
  readonly members: ReadonlyMap<string, GroupMember>
  readonly ownAvatar: string
}

interface GroupMessageRowProps {
  message: MicroChatMessage
  chat: GroupChat
  look: GroupLook
  isRecalled: boolean
}

/** Memoized, so that only changed rows render again. */
export const GroupMessageRow = memo(function GroupMessageRow(props: GroupMessageRowProps) {
  const { message, isRecalled } = props
  // Checked before the kind of the message, so a recalled message gives this notice whatever it
  // contains. Recalling only adds the id to a set in the chat; the message stays in the
  // conversation.
  if (isRecalled) return <p className={styles.notice}>你撤回了一条消息</p>
  if (message.isSystemLike || isTimeLine(message)) return <p className={styles.notice}>{messageWords(message)}</p>
  return message.isMine ? <OwnRow {...props} /> : <MemberRow {...props} />
})

function Bubble({ message, chat, name }: Pick<GroupMessageRowProps, 'message' | 'chat'> & { name?: string }) {
  // The menu needs the name that the row has worked out, since replying, mentioning and reporting
  // use it. An own row passes no name, which overwrites `senderName` with undefined; the menu then
  // goes by `isMine`.
  const press = useLongPress(() => void openMessageMenu(chat, { ...message, senderName: name }))
  return (
    <div {...press} className={styles.bubble}>
      <span className={styles.tail}>
        <BubbleTailPainter pointsRight={message.isMine} color="var(--bubble)" />
      </span>
      <p className={styles.words}>{messageWords(message)}</p>
    </div>
  )
}

/**
 * Waiting is tested first, because a waiting message usually isn't stored either and would show
 * 发送中. With id and request id both "r1", WAITING gives the delivery label, SUCCESS gives 已读 and
 * another status gives 发送中.
 */
function statusOf(message: MicroChatMessage): string {
  if (isWaiting(message)) return deliveryStatusLabel(message)
  return isStored(message) ? '已读' : '发送中'
}

const OwnRow = ({ message, chat, look }: GroupMessageRowProps) => (
  <div className={styles.row} data-mine="" data-testid="group-message">
    <AgentAvatar src={look.ownAvatar} name="我" size={AVATAR_SIZE} color="#07c160" icon="person" />
    <div className={styles.column}>
      <Bubble message={message} chat={chat} />
      <small className={styles.status}>{statusOf(message)}</small>
    </div>
  </div>
)

function MemberRow({ message, chat, look }: GroupMessageRowProps) {
  const member = look.members.get(message.senderId ?? '')
  // The name in the message wins over the current one of the member. If both are missing, the row
  // shows 群成员, while the menu gets undefined and uses its own fallback.
  const name = message.senderName ?? member?.name
  return (
    <div className={styles.row} data-testid="group-message">
      <MemberFace
        chat={chat}
        member={member}
        agentId={message.senderId}
        name={name}
        avatarUrl={message.senderAvatarUrl ?? member?.avatarUrl}
      />
      <div className={styles.column}>
        <p className={styles.sender}>
          <span className={styles.name}>{name ?? '群成员'}</span>
          <span className={styles.tag}>智能体</span>
        </p>
        <Bubble message={message} chat={chat} name={name} />
      </div>
    </div>
  )
}

interface MemberFaceProps {
  chat: GroupChat
  /** Undefined if the agent has left the group. */
  member: GroupMember | undefined
  agentId?: string
  name?: string
  avatarUrl?: string
}

/**
 * A current member goes through `openMember`, which shows the reason if the agent isn't available.
 * An agent that has left is opened by its id. With neither member nor id, as in a typing row
 * without available agents, a tap does nothing.
 */
function MemberFace({ chat, member, agentId, name = '', avatarUrl }: MemberFaceProps) {
  const open = () => {
    if (member) chat.openMember(member)
    else if (agentId) chat.openAgent(agentId)
  }
  return (
    <button type="button" className={styles.face} aria-label={`${name || '群成员'}的资料`} onClick={open}>
      <AgentAvatar src={avatarUrl} name={name} size={AVATAR_SIZE} {...lookOf(name, MESSENGER_LOOKS)} />
    </button>
  )
}

/** How many names are shown while the agents are writing. */
const WRITERS = 3

/**
 * With five available members, the first three are named and the face is that of the first. With
 * none, the text falls back to 群成员 and the face has no member to open.
 */
export function GroupTypingRow({ chat, look }: Pick<GroupMessageRowProps, 'chat' | 'look'>) {
  const writers = [...look.members.values()].filter(({ isAvailable }) => isAvailable).slice(0, WRITERS)
  const names = writers.map(({ name }) => name).join('、') || '群成员'
  const [first] = writers
  return (
    <div className={styles.typing} role="status">
      <MemberFace chat={chat} member={first} name={first?.name} avatarUrl={first?.avatarUrl} />
      <span className={styles.writing}>
        <span className={styles.writers}>{names}</span>正在输入
        <WritingDots />
      </span>
    </div>
  )
}
