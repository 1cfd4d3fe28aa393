import { apiGet, apiPost, raisingCall } from '@/core/api'
import { type ManagedAgent, readManagedAgents } from './manage/managedAgent'

export const fetchManagedAgents = async (): Promise<ManagedAgent[]> =>
  readManagedAgents(await raisingCall('获取智能体列表失败', apiGet('/phone/getDezIVManageList')))

const giveUp = (path: string, refusal: string) => (agentId: string) =>
  raisingCall(refusal, apiPost(path, { query: { model_id: agentId } }))

export const deleteAgent = giveUp('/phone/deleteDezIV', '删除智能体失败')

/** One that others can see lives on without its author; a private one is deleted. */
export const releaseAgent = giveUp('/phone/releaseDezIV', '释放智能体失败')
