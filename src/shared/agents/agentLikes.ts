import { apiPost, isFailureTold, raisingCall } from '@/core/api'
import { flagChanges } from '@/core/flagChanges'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'

/** The service turns the like around by itself: it is never told what is wanted. */
export const voteAgent = (agentId: string) =>
  raisingCall('操作失败，请稍后重试', apiPost('/model/voteModel', { query: { model_id: agentId } }))

/** Which agents the user likes, beyond what the shown records say. */
export const agentLikes = flagChanges(voteAgent)

export async function toggleAgentLike(agentId: string, isLiked: boolean): Promise<void> {
  haptic('light')
  try {
    await agentLikes.change(agentId, !isLiked)
  } catch (error) {
    if (!isFailureTold(error)) showSnack('操作失败，请稍后重试')
  }
}
