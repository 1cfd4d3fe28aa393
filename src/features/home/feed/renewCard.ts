import { countWithFlag } from '@/core/flagChanges'
import { isGone } from '@/core/refusals'
import { agentDetails, agentLikes } from '@/shared/agents'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import type { FeedCard } from './feedPlace'

/**
 * Loads the agent of a stored card. Returns a function that updates the card, or removes it if the agent no longer
 * exists. If the request failed, the card stays as it is.
 */
export async function renewCard(agentId: string): Promise<(cards: readonly FeedCard[]) => readonly FeedCard[]> {
  const agent = agentDetails.of(agentId)
  await agent.ensure()
  const { value, error } = agent.state.get()
  // the user may have tapped the heart after the request was sent
  const isLiked = agentLikes.state.get().get(agentId)?.on
  const today = value && {
    agentName: value.agentName,
    avatarUrl: value.avatarUrl,
    introduction: stripHtmlMarkup(value.introduction),
    tagNames: value.tags,
    likeCount: String(countWithFlag(value.likeCount, value.liked, isLiked ?? value.liked)),
  }
  const isLeft = (card: FeedCard) => card.agentId !== agentId || !isGone(error)
  return (cards) => cards.filter(isLeft).map((card) => (card.agentId === agentId ? { ...card, ...today } : card))
}
