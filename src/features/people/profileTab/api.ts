import { apiPut, raisingCall } from '@/core/api'
import { setSurely } from '@/shared/outbox'

/** A pinned agent comes first among the user's agents, also for visitors. */
export async function setProfilePin(agentId: string, pinned: boolean): Promise<void> {
  const fallback = pinned ? '置顶失败' : '取消置顶失败'
  const query = { model_id: agentId, pinned }
  await setSurely(() => raisingCall(fallback, apiPut('/model/profile-pin', { query })))
}
