import { pickText, pickTextOr, readClearBool } from '@/core/fields'
import { type JsonObject, readObjectList, readSideList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { readChatBackground, tellsChatBackground } from '@/shared/microChat/records/chatBackground'
import { findList } from '@/shared/microChat/records/findList'

/** A group must keep at least two agents and can have at most four. */
export const [LEAST_MEMBERS, MOST_MEMBERS] = [2, 4]

export interface GroupMember {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  /** Empty if there is none. */
  readonly signature: string
  /** False for members that are still in the list but no longer answer. */
  readonly isAvailable: boolean
  readonly unavailableReason: string
}

export interface Group {
  readonly name: string
  /** The user's name in the group. */
  readonly nickname: string
  readonly avatarUrl: string
  readonly backgroundUrl: string
  readonly members: readonly GroupMember[]
}

export type InvitableAgent = Pick<GroupMember, 'agentId' | 'name' | 'avatarUrl' | 'signature'>

const AVATAR_KEYS = ['avatarUrl', 'avatar_url', 'avatar', 'headUrl', 'head_url']
const LIST_KEYS = ['data', 'result', 'list', 'records', 'rows', 'items', 'members']

const readAgent = (fields: JsonObject): InvitableAgent => ({
  agentId: requireId(pickText(fields, ['modelId', 'model_id', 'phoneId', 'phone_id', 'id'])),
  name: pickTextOr(fields, ['name', 'modelName', 'model_name']),
  avatarUrl: pickTextOr(fields, AVATAR_KEYS),
  signature: pickTextOr(fields, ['subtitle', 'modelSign', 'model_sign', 'sign']),
})

function readMember(fields: JsonObject): GroupMember {
  const agent = readAgent(fields)
  const isAvailable = readClearBool(fields.available) ?? readClearBool(fields.isAvailable) ?? true
  return {
    ...agent,
    name: agent.name || (isAvailable ? '智能体' : '已失效智能体'),
    isAvailable,
    unavailableReason: pickTextOr(fields, ['unavailableReason', 'unavailable_reason'], '已转为私密或暂不可用'),
  }
}

export const readInvitableAgents = (answer: unknown): InvitableAgent[] =>
  readObjectList(findList(answer, LIST_KEYS), readAgent)

/** Fields that the answer doesn't contain are taken from `known`. */
export function readGroup(fields: JsonObject, known?: Group): Group {
  const members = readSideList(findList(fields.members ?? fields.memberList, LIST_KEYS), readMember)
  return {
    name: pickTextOr(fields, ['groupName', 'group_name', 'name'], known?.name),
    nickname: pickTextOr(fields, ['myNickname', 'my_nickname', 'nickname'], '我'),
    avatarUrl: pickTextOr(fields, AVATAR_KEYS),
    backgroundUrl: tellsChatBackground(fields) ? readChatBackground(fields) : (known?.backgroundUrl ?? ''),
    members: members.length > 0 ? members : (known?.members ?? []),
  }
}
