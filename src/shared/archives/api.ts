import { apiGet, raisingCall } from '@/core/api'

/** Fails when the service refuses: "no archives" and "nobody knows" lead to different conversations. */
export const fetchArchiveList = (agentId: string): Promise<unknown> =>
  raisingCall('对话档案加载失败', apiGet('/chat/archive/list', { query: { model_id: agentId } }))
