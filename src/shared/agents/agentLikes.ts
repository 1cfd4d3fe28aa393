import { apiPost, isFailureTold, raisingCall } from '@/core/api'
import { flagChanges } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'

/** The service turns the like around by itself: it is never told what is wanted. */
export const voteAgent = (agentId: string) =>
  raisingCall('操作失败，请稍后重试', apiPost('/model/voteModel', { query: { model_id: agentId } }))

/** Which agents the user likes, beyond what the shown records say. */
export const agentLikes = perUser(() => flagChanges(voteAgent))

/** The heart of an agent; false when the service didn't take it. */
export async function toggleAgentLike(agentId: string, isLiked: boolean): Promise<boolean> {
  haptic('light')
  try {
    await agentLikes.change(agentId, !isLiked)
    return true
  } catch (error) {
    if (!isFailureTold(error)) showSnack('操作失败，请稍后重试')
    return false
  }
}
