import { apiGet, askObject } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { findRecord } from '../records/findRecord'

/** What only surrounds the messages mustn't keep anybody waiting. */
const ASIDE = { answerWithin: 4000 }

export const fetchAgentProfile = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/phone/getQQDetail', { query: { model_id: agentId }, options: ASIDE })
  return findRecord(await askObject('智能体资料加载失败', call))
}

/** What the user has set for this chat, and how the two stand to each other. */
export const fetchChatDetail = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/deziv/chat/detail', { query: { model_id: agentId }, options: ASIDE })
  return findRecord(await askObject('聊天设置加载失败', call))
}
