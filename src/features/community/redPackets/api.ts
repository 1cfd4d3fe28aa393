import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { type CommentRedPacket, readCommentRedPacket } from '@/shared/comments/redPacket'

export interface RedPacketDraft {
  readonly amount: number
  readonly count: number
  readonly mode: 'RANDOM' | 'EQUAL'
  /** How many messages users must have sent to the agent before they can take a share. 0 for no condition. */
  readonly minChatCount: number
  readonly blessing: string
}

/** The service charges only once for each request id. */
export async function sendRedPacket(agentId: string, draft: RedPacketDraft, requestId: string): Promise<void> {
  const body = {
    model_id: agentId,
    total_amount: draft.amount,
    total_count: draft.count,
    mode: draft.mode,
    min_chat_count: draft.minChatCount,
    blessing: draft.blessing,
    request_id: requestId,
  }
  await raisingCall('红包发送失败', apiPost('/comment/red-packet/send', { body }))
}

export async function fetchRedPacket(packetId: string): Promise<CommentRedPacket> {
  const call = apiGet('/comment/red-packet/detail', { query: { packet_id: packetId } })
  return readCommentRedPacket(await askObject('红包详情加载失败', call))
}

export async function grabRedPacket(packetId: string): Promise<CommentRedPacket> {
  const call = apiPost('/comment/red-packet/grab', { query: { packet_id: packetId } })
  return readCommentRedPacket(await askObject('抢红包失败', call))
}
