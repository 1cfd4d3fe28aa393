import { apiGet, raisingCall } from '@/core/api'
import { type CommentRedPacket, readCommentRedPacket } from './redPacket'

/** The one that runs in an agent's comments; nothing when there is none. */
export const fetchActiveRedPacket = async (modelId: string): Promise<CommentRedPacket | undefined> =>
  readCommentRedPacket(
    await raisingCall('红包加载失败', apiGet('/comment/red-packet/active', { query: { model_id: modelId } })),
  )
