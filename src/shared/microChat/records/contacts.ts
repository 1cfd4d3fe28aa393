import { pickInt, pickText, pickTextOr, readMapList } from '@/core/fields'
import { type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { findList } from './findList'
import { isMicroChatFriend } from './friendship'

/** An agent in the user's list of friends. */
export interface MicroChatFriend {
  readonly agentId: string
  /** The user's name for the agent, or else the agent's own. */
  readonly name: string
  readonly ownName: string
  readonly introduction: string
  readonly signature: string
  readonly avatarUrl: string | undefined
  /** False for agents that the user can't write to yet, see `isMicroChatFriend`. */
  readonly isReachable: boolean
}

export interface MicroChatGroup {
  readonly id: string
  readonly name: string
  readonly avatarUrl: string | undefined
  readonly memberCount: number
  /** The number of members and some of their names. */
  readonly subtitle: string
}

const LIST_KEYS = [
  'result',
  'data',
  'records',
  'list',
  'rows',
  'items',
  'friends',
  'friendList',
  'friend_list',
  'agentFriends',
  'agent_friends',
  'groups',
  'groupList',
  'group_list',
]

const ID_KEYS = ['model_id', 'modelId', 'phone_id', 'phoneId', 'agent_id', 'agentId', 'id']
const REMARK_KEYS = ['remark', 'remark_name', 'remarkName']
const NAME_KEYS = ['model_name', 'modelName', 'friend_name', 'friendName', 'name', 'nickname']
const AVATAR_KEYS = ['avatar_url', 'avatarUrl', 'avatar', 'head_url', 'headUrl', 'model_avatar', 'modelAvatar']
const SIGNATURE_KEYS = ['signature', 'model_sign', 'modelSign', 'subtitle', 'sign']
const INTRODUCTION_KEYS = ['model_introduce', 'modelIntroduce', 'description', 'intro', 'introduce', ...SIGNATURE_KEYS]

function readFriend(fields: JsonObject): MicroChatFriend {
  const ownName = pickTextOr(fields, NAME_KEYS, '未命名智能体')
  return {
    agentId: requireId(pickText(fields, ID_KEYS)),
    name: pickTextOr(fields, REMARK_KEYS, ownName),
    ownName,
    introduction: pickTextOr(fields, INTRODUCTION_KEYS),
    signature: pickTextOr(fields, SIGNATURE_KEYS),
    avatarUrl: pickText(fields, AVATAR_KEYS),
    isReachable: isMicroChatFriend(fields),
  }
}

const NAMES_SHOWN = 4

function describeMembers(fields: JsonObject, members: readonly JsonObject[], count: number): string {
  const names = members.flatMap((member) => pickText(member, ['name', 'modelName', 'model_name', 'nickname']) ?? [])
  if (names.length > 0) return `${count} 位智能体 · ${names.slice(0, NAMES_SHOWN).join('、')}`
  return pickTextOr(fields, ['notice', 'description', 'subtitle'], count < 1 ? '智能体群聊' : `${count} 位智能体`)
}

function readGroup(fields: JsonObject): MicroChatGroup {
  const members = readMapList(fields.members)
  const memberCount = pickInt(fields, ['memberCount', 'member_count']) ?? members.length
  return {
    id: requireId(pickText(fields, ['id', 'groupId', 'group_id'])),
    name: pickTextOr(fields, ['groupName', 'group_name', 'name', 'title'], '未命名群聊'),
    avatarUrl: pickText(fields, ['avatarUrl', 'avatar_url', 'avatar', 'groupAvatar', 'group_avatar']),
    memberCount,
    subtitle: describeMembers(fields, members, memberCount),
  }
}

export const readFriends = (answer: unknown) => readObjectList(findList(answer, LIST_KEYS), readFriend)
export const readGroups = (answer: unknown) => readObjectList(findList(answer, LIST_KEYS), readGroup)
