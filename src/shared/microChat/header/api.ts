import { apiGet, askObject } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { findRecord } from '../records/findRecord'

/** A short limit, because a chat can be shown without these data. */
const ASIDE = { answerWithin: 4000 }

export const fetchAgentProfile = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/phone/getQQDetail', { query: { model_id: agentId }, options: ASIDE })
  return findRecord(await askObject('智能体资料加载失败', call))
}

/** The user's settings for the chat, and their relationship with the agent. */
export const fetchChatDetail = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/deziv/chat/detail', { query: { model_id: agentId }, options: ASIDE })
  return findRecord(await askObject('聊天设置加载失败', call))
}
