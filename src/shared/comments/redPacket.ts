import { stateHolder } from '@/core/holders'
import { type JsonObject, readInt, readObjectList, readRawText } from '@/core/json'

/** The share that one person has taken. */
export interface RedPacketGrab {
  readonly userName: string
  readonly avatarUrl: string
  readonly amount: number
  readonly grabbedAtMillis: number
  readonly luckiest: boolean
}

/** Copper coins that an agent's author gives away in the comments, in a limited number of shares. */
export interface CommentRedPacket {
  readonly id: string
  readonly agentId: string
  readonly authorId: string
  readonly totalAmount: number
  readonly totalCount: number
  readonly remainCount: number
  /** "RANDOM" or "EQUAL" shares. */
  readonly mode: string
  readonly blessing: string
  /** "ACTIVE", or how it ended: "FINISHED", "EXPIRED", "REFUNDED". */
  readonly status: string
  /** The user has taken a share. */
  readonly grabbed: boolean
  readonly myAmount: number
  readonly canGrab: boolean
  /** Why the user can't take a share, as a code of the service. */
  readonly blockedReason: string
  readonly requiredChatCount: number
  readonly myChatCount: number
  readonly grabs: readonly RedPacketGrab[]
}

/** The agent whose red packet the user has sent or opened last. Open pages that show it load it again. */
export const changedRedPacket = stateHolder<{ readonly agentId: string } | undefined>(undefined)

const readGrab = (item: JsonObject): RedPacketGrab => ({
  userName: readRawText(item.user_name),
  avatarUrl: readRawText(item.avatar_url),
  amount: readInt(item.amount),
  grabbedAtMillis: readInt(item.grabbed_at_millis),
  luckiest: item.luckiest === true,
})

export const readCommentRedPacket = (object: JsonObject): CommentRedPacket => ({
  id: readRawText(object.id),
  agentId: readRawText(object.model_id),
  authorId: readRawText(object.author_id),
  totalAmount: readInt(object.total_amount),
  totalCount: readInt(object.total_count),
  remainCount: readInt(object.remain_count),
  mode: readRawText(object.mode) || 'RANDOM',
  blessing: readRawText(object.blessing),
  status: readRawText(object.status) || 'ACTIVE',
  grabbed: object.grabbed === true,
  myAmount: readInt(object.my_amount),
  canGrab: object.can_grab === true,
  blockedReason: readRawText(object.blocked_reason),
  requiredChatCount: readInt(object.required_chat_count),
  myChatCount: readInt(object.my_chat_count),
  grabs: readObjectList(object.records, readGrab),
})
