import { haptic } from '@/platform/phone'
import { agentLikes, isAgentLiked } from '@/shared/agents'

const PAUSE = 500
/**
 * By agent: until when further taps on the heart are ignored, which is while a request is running and shortly after a
 * tap.
 */
const restsUntil = new Map<string, number>()

/** Likes an agent, or takes the like back. If the service refuses, nothing changes, and the error is thrown. */
export async function likeCard(agentId: string, now = Date.now): Promise<void> {
  const tappedAt = now()
  if (tappedAt < (restsUntil.get(agentId) ?? 0)) return
  restsUntil.set(agentId, Number.POSITIVE_INFINITY)
  haptic('light')
  try {
    const known = agentLikes.state.get().get(agentId)
    // The user has liked this agent before, which was unknown until now. The request would toggle the like and remove
    // it.
    if (!known && (await isAgentLiked(agentId))) return
    await agentLikes.change(agentId, !known?.on)
  } finally {
    restsUntil.set(agentId, tappedAt + PAUSE)
  }
}
