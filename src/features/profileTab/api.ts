import { apiPut, raisingCall } from '@/core/api'

/** A pinned agent stands first among the user's agents, also for visitors. */
export async function setProfilePin(modelId: string, pinned: boolean): Promise<void> {
  const fallback = pinned ? '置顶失败' : '取消置顶失败'
  await raisingCall(fallback, apiPut('/model/profile-pin', { query: { model_id: modelId, pinned } }))
}
