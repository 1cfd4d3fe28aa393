import { apiGet, apiPost, loggingCall, raisingCall } from '@/core/api'

/** Fails when the service refuses: "no archives" and "nobody knows" lead to different conversations. */
export const fetchArchiveList = (agentId: string): Promise<unknown> =>
  raisingCall('对话档案加载失败', apiGet('/chat/archive/list', { query: { model_id: agentId } }))

/** Lets the service sum up what has been said, when it is time for that. */
export const checkConversationSummary = (conversationId: string): Promise<unknown> =>
  loggingCall(
    apiPost('/conversation/summary/check', {
      body: { conversation_id: conversationId },
      options: { receiveTimeout: 240_000 },
    }),
  )
