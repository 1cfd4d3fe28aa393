import { countWithFlag } from '@/core/flagChanges'
import { isGone } from '@/core/refusals'
import { agentDetails, agentLikes } from '@/shared/agents'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import type { FeedCard } from './feedPlace'

/**
 * Asks what has become of an agent whose card the device has kept. Answers the change that the cards need: it becomes what
 * the agent is today, or leaves when that has gone. Without an answer it stays as it was.
 */
export async function renewCard(agentId: string): Promise<(cards: readonly FeedCard[]) => readonly FeedCard[]> {
  const agent = agentDetails.of(agentId)
  await agent.ensure()
  const { value, error } = agent.state.get()
  // a tap on the heart may be newer than the answer
  const isLiked = agentLikes.state.get().get(agentId)?.on
  const today = value && {
    modelName: value.modelName,
    avatarUrl: value.avatarUrl,
    introduction: stripHtmlMarkup(value.introduction),
    tagNames: value.tags,
    likeCount: String(countWithFlag(value.likeCount, value.liked, isLiked ?? value.liked)),
  }
  const isLeft = (card: FeedCard) => card.agentId !== agentId || !isGone(error)
  return (cards) => cards.filter(isLeft).map((card) => (card.agentId === agentId ? { ...card, ...today } : card))
}
