import { apiGet, apiPost, loggingCall, raisingCall } from '@/core/api'

/** Throws if the service refuses, because an empty list would lead to another conversation. */
export const fetchArchiveList = (agentId: string): Promise<unknown> =>
  raisingCall('对话档案加载失败', apiGet('/chat/archive/list', { query: { model_id: agentId } }))

/** Lets the service update its summary of the conversation if that is due. */
export const checkConversationSummary = (conversationId: string): Promise<unknown> =>
  loggingCall(
    apiPost('/conversation/summary/check', {
      body: { conversation_id: conversationId },
      options: { receiveTimeout: 240_000 },
    }),
  )
