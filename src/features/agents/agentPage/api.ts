import { apiPost, raisingCall } from '@/core/api'

/** Gives the agent away: a public one lives on without an author, a private one is gone for good. */
export async function releaseAgent(agentId: string): Promise<void> {
  await raisingCall('释放智能体失败', apiPost('/model/releaseAgent', { query: { model_id: agentId } }))
}
