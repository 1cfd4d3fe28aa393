import { apiGet, askObject } from '@/core/api'
import { asJsonObject, type JsonObject } from '@/core/json'

/** What only surrounds the messages mustn't keep anybody waiting. */
const ASIDE = { receiveTimeout: 4000 }

/** Some generations of the service wrap a record once more. */
const unwrap = (answer: JsonObject): JsonObject => asJsonObject(answer.result) ?? asJsonObject(answer.data) ?? answer

export const fetchAgentProfile = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/phone/getQQDetail', { query: { model_id: agentId }, options: ASIDE })
  return unwrap(await askObject('智能体资料加载失败', call))
}

/** What the user has set for this chat, and how the two stand to each other. */
export const fetchChatDetail = async (agentId: string): Promise<JsonObject> => {
  const call = apiGet('/deziv/chat/detail', { query: { model_id: agentId }, options: ASIDE })
  return unwrap(await askObject('聊天设置加载失败', call))
}
