/*
 * Fetches boards from two endpoints and reads both answers with `readActivityBoard`, so callers
 * get the same shape from either. The endpoints name the agent's id differently, and just the
 * first takes a period. Each call passes its own texts for a failed load and a malformed answer.
 */
import { apiGet, askObject } from '@/core/api'
import { type ActivityBoard, type BoardPeriod, readActivityBoard } from './activityBoard'

export async function fetchActivityBoard(agentId: string, period: BoardPeriod): Promise<ActivityBoard> {
  const call = apiGet('/model/getActivityLeaderboard', { query: { model_id: agentId, period } })
  return readActivityBoard(await askObject('活跃贡献榜加载失败', call, '活跃贡献榜数据格式异常'))
}

/** The board of the phone's messenger, which counts over all time. */
export async function fetchMessengerContributors(agentId: string): Promise<ActivityBoard> {
  const call = apiGet('/deziv/activity/contributors', { query: { modelId: agentId } })
  return readActivityBoard(await askObject('活跃榜加载失败', call, '活跃榜数据格式异常'))
}
