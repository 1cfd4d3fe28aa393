import { apiDelete, apiGet, apiPost, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { setSurely } from '@/shared/outbox'
import { extractCreatedAgentId } from '@/shared/records/agentIds'
import type { FriendAgentDraft } from './form/friendAgentDraft'
import { friendAgentToJson, unwrapAgentRecord } from './form/friendAgentJson'
import { type ManagedAgent, readManagedAgents } from './manage/managedAgent'

export const fetchManagedAgents = async (signal?: AbortSignal): Promise<ManagedAgent[]> =>
  readManagedAgents(await raisingCall('获取智能体列表失败', apiGet('/phone/getDezIVManageList', { signal })))

const giveUp = (path: string, refusal: string) => (agentId: string) =>
  raisingCall(refusal, apiPost(path, { query: { model_id: agentId } }))

export const deleteAgent = giveUp('/phone/deleteDezIV', '删除智能体失败')

/** A public agent continues to exist without its author. A private one is deleted. */
export const releaseAgent = giveUp('/phone/releaseDezIV', '释放智能体失败')

/** Returns the new agent's id, or an empty text if the answer doesn't contain it. */
export async function createFriendAgent(draft: FriendAgentDraft): Promise<string> {
  const call = apiPost('/phone/createDezIV', { body: friendAgentToJson(draft) })
  return extractCreatedAgentId(await raisingCall('智能体创建失败', call))
}

/** Returns the record for `readFriendAgent`. */
export async function fetchAgentRecord(agentId: string, signal?: AbortSignal): Promise<JsonObject> {
  const call = apiGet('/phone/getEditInfo', { query: { model_id: agentId }, signal })
  return unwrapAgentRecord(await raisingCall('获取智能体信息失败', call))
}

/** `record` is the agent as it was loaded. Its fields that the form doesn't know are sent back unchanged. */
export async function updateFriendAgent(agentId: string, draft: FriendAgentDraft, record: JsonObject = {}) {
  const ids = { id: agentId, model_id: agentId, phone_id: agentId }
  const body = { ...record, ...ids, ...friendAgentToJson(draft, agentId) }
  await setSurely(() => raisingCall('智能体保存失败', apiPost('/phone/updateQQ', { body })))
}

/** The key of the draft for a new agent. Each account has only one. */
export const NEW_AGENT = { draftType: 'AGENT_CREATE', targetId: 'CURRENT' } as const

export async function deleteStoredDraft(): Promise<void> {
  const query = { draft_type: NEW_AGENT.draftType, target_id: NEW_AGENT.targetId }
  await setSurely(() => raisingCall('草稿删除失败', apiDelete('/deziv/drafts/item', { query })))
}
