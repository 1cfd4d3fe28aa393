/*
 * Fetches the bond and hands the answer to readAgentBond, whatever its shape.
 */
import { apiGet, raisingCall } from '@/core/api'
import { type AgentBond, readAgentBond } from './agentBond'

export const fetchAgentBond = async (agentId: string): Promise<AgentBond> =>
  readAgentBond(await raisingCall('羁绊数据加载失败', apiGet('/model/bond', { query: { model_id: agentId } })))
