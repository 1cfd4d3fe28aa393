import { apiPost, raisingCall } from '@/core/api'

/** Gives up an agent. A public one continues without an author, a private one is deleted. */
export async function releaseAgent(agentId: string): Promise<void> {
  await raisingCall('释放智能体失败', apiPost('/model/releaseAgent', { query: { model_id: agentId } }))
}
