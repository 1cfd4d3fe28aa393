import { haptic } from '@/platform/phone'
import { agentLikes, isAgentLiked } from '@/shared/agents'

const PAUSE = 500
/** Until when taps on an agent's heart don't count: its last one is still at work, or was a moment ago. */
const restsUntil = new Map<string, number>()

/** The heart of a card on the home page. Fails when the service doesn't take it; then nothing changes. */
export async function likeCard(agentId: string, now = Date.now): Promise<void> {
  const tappedAt = now()
  if (tappedAt < (restsUntil.get(agentId) ?? 0)) return
  restsUntil.set(agentId, Number.POSITIVE_INFINITY)
  haptic('light')
  try {
    const known = agentLikes.state.get().get(agentId)
    // Liked long ago: the heart has just learned it. The request would take the like away, it turns around what there is.
    if (!known && (await isAgentLiked(agentId))) return
    await agentLikes.change(agentId, !known?.on)
  } finally {
    restsUntil.set(agentId, tappedAt + PAUSE)
  }
}
