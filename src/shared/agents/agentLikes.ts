import { isFailureTold } from '@/core/api'
import { readTruthy } from '@/core/fields'
import { flagChanges } from '@/core/flagChanges'
import { asJsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { changeSurely } from '../outbox'
import { fetchAgentInfo, voteAgent } from './api'

/** The user's likes, from the newest record or the last tap. */
export const agentLikes = perUser(() =>
  flagChanges(async (id, on, isRemembered) => {
    const isDone = async () => readTruthy(asJsonObject((await fetchAgentInfo(id)).data)?.vote_status) === on
    // the request only toggles the like, and a remembered state can be outdated
    if (isRemembered && (await isDone())) return
    await changeSurely(() => voteAgent(id), isDone)
  }),
)

/** Likes an agent or removes the like. Returns false if that failed. */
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
