import { apiGet, apiPut, raisingCall } from '@/core/api'
import { asJsonObject, textOf } from '@/core/json'
import { setSurely } from '@/shared/outbox'

const PATH = '/message/conversation-constraint'

export async function fetchConversationConstraint(agentId: string): Promise<string> {
  const data = await raisingCall('对话约束加载失败', apiGet(PATH, { query: { model_id: agentId } }))
  return textOf(asJsonObject(data)?.conversation_constraint).trim()
}

/** Returns the text as the service has saved it. */
export async function putConversationConstraint(agentId: string, text: string): Promise<string> {
  const body = { model_id: agentId, conversation_constraint: text }
  const saved = asJsonObject(await setSurely(() => raisingCall('对话约束保存失败', apiPut(PATH, { body }))))
  return (saved ? textOf(saved.conversation_constraint) : text).trim()
}
