/*
 * Sends the group chat requests to the service: reading, changing and deleting a group, its
 * members and its messages. Each function builds its address with `path`, except for
 * `createGroup`, and passes the call to `raisingCall` with a text for failures. Those that get a
 * group back go through `askGroup`, which returns the raw record, so the caller has to read its
 * fields.
 */
import { apiDelete, apiGet, apiPost, apiPut, encodePathSegment, raisingCall } from '@/core/api'
import { pickText } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { type InvitableAgent, readInvitableAgents } from './group'

/**
 * Each part is encoded before the slashes are added, so a slash inside an id can't add a level.
 * For example, `path('7', 'members', '3')` gives "/deziv/group/7/members/3".
 */
const path = (groupId: string, ...rest: string[]) =>
  ['/deziv/group', ...[groupId, ...rest].map(encodePathSegment)].join('/')

/**
 * Taken from the signature of `raisingCall`, so the two can't drift apart.
 */
type Answer = Parameters<typeof raisingCall>[1]

/** The service answers each change with the whole group. */
const askGroup = async (fallback: string, call: Answer): Promise<JsonObject> =>
  findRecord(await raisingCall(fallback, call))

/**
 * The only call here that sets its own limit for the answer.
 */
export const fetchGroup = (groupId: string): Promise<JsonObject> =>
  askGroup('群聊资料加载失败', apiGet(path(groupId), { options: { answerWithin: 10_000 } }))

export const updateGroup = (groupId: string, change: { groupName: string } | { avatarUrl: string }) =>
  askGroup('群资料保存失败', apiPut(path(groupId, 'profile'), { body: change }))

export const updateNickname = (groupId: string, nickname: string) =>
  askGroup('群昵称保存失败', apiPut(path(groupId, 'my-nickname'), { body: { nickname } }))

/**
 * The answer is a list of agents, not a group, so it doesn't go through `askGroup`.
 */
export const fetchInvitableAgents = async (groupId: string): Promise<InvitableAgent[]> =>
  readInvitableAgents(await raisingCall('加载可邀请智能体失败', apiGet(path(groupId, 'available-agents'))))

/**
 * The service calls agents models, hence the `modelIds` in the body.
 */
export const inviteMembers = (groupId: string, agentIds: readonly string[]) =>
  askGroup('邀请智能体失败', apiPost(path(groupId, 'members'), { body: { modelIds: agentIds } }))

export const removeMember = (groupId: string, agentId: string) =>
  askGroup('移除智能体失败', apiDelete(path(groupId, 'members', agentId)))

/**
 * The answer is dropped, since no group is left to return.
 */
export const deleteGroup = async (groupId: string): Promise<void> => {
  await raisingCall('删除群聊失败', apiDelete(path(groupId)))
}

/**
 * Unlike changes to the group, this returns nothing, so the caller must update its own copy of the
 * message.
 */
export const updateMessage = async (groupId: string, messageId: string, content: string): Promise<void> => {
  await raisingCall('修改群聊消息失败', apiPut(path(groupId, 'messages', messageId), { body: { content } }))
}

export const deleteMessage = async (groupId: string, messageId: string): Promise<void> => {
  await raisingCall('删除群聊消息失败', apiDelete(path(groupId, 'messages', messageId)))
}

/** Returns the id of the new group, or undefined if the answer doesn't contain it. */
export async function createGroup(groupName: string, agentIds: readonly string[]): Promise<string | undefined> {
  const body = { groupName, modelIds: agentIds }
  const group = await askGroup('群聊创建失败', apiPost('/deziv/group/create', { body }))
  // The id can come under any of these keys.
  return pickText(group, ['id', 'groupId', 'group_id'])
}
