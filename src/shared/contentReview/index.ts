import type { Page } from '@/core/router'
import { fetchReviewStatus, type ReviewedAgent } from './api'
import { type ContentReviewStatus, reviewNeedsSheet } from './contentReview'
import { showReviewStatusSheet } from './showReviewStatusSheet'

export { fetchReviewStatus } from './api'
export { type AgentKind, commandReviewStates } from './contentReview'
export { agentReviewLabel, commandReviewLabel, ReviewStatusBadges } from './ReviewStatusBadges'
export { showReviewStatusSheet } from './showReviewStatusSheet'

/** The form is saved: nobody is held there for longer to hear of its check. */
const PATIENCE_MS = 5000

/**
 * After an agent was saved: shows the safety check when the author must know of it, and is still there. Never fails.
 */
export async function checkReviewAfterCreate(
  page: Pick<Page, 'isCurrent'>,
  agent: ReviewedAgent,
): Promise<ContentReviewStatus | undefined> {
  const status = await fetchReviewStatus(agent, AbortSignal.timeout(PATIENCE_MS)).catch(() => undefined)
  if (!status || !reviewNeedsSheet(status) || !page.isCurrent()) return status
  return showReviewStatusSheet({ ...agent, initial: status })
}
