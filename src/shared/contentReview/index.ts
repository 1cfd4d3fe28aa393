import type { Page } from '@/core/router'
import { fetchReviewStatus, type ReviewedAgent } from './api'
import { type ContentReviewStatus, reviewNeedsSheet } from './contentReview'
import { showReviewStatusSheet } from './showReviewStatusSheet'

export { fetchReviewStatus, type ReviewedAgent } from './api'
export { type AgentKind, type ContentReviewStatus, commandReviewStates, reviewNeedsSheet } from './contentReview'
export { agentReviewLabel, commandReviewLabel, ReviewStatusBadges } from './ReviewStatusBadges'
export { type ReviewSheetOptions, showReviewStatusSheet } from './showReviewStatusSheet'

/** After an agent was saved: shows the safety check when the author must know of it. Never fails. */
export async function checkReviewAfterCreate(
  page: Pick<Page, 'alive'>,
  agent: ReviewedAgent,
): Promise<ContentReviewStatus | undefined> {
  const status = await fetchReviewStatus(agent).catch(() => undefined)
  if (!status || !reviewNeedsSheet(status) || !page.alive) return status
  return showReviewStatusSheet({ ...agent, initial: status })
}
