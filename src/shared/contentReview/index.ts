import type { Page } from '@/core/router'
import { fetchReviewStatus } from './api'
import { type ContentReviewStatus, reviewNeedsSheet } from './contentReview'
import { type ReviewSheetOptions, showReviewStatusSheet } from './showReviewStatusSheet'

export { fetchReviewStatus } from './api'
export { type AgentKind, commandReviewStates } from './contentReview'
export { agentReviewLabel, commandReviewLabel, ReviewStatusBadges } from './ReviewStatusBadges'
export { followReview, heardReview } from './reviewProgress'
export { showReviewStatusSheet } from './showReviewStatusSheet'

/** The form is saved: nobody is held there for longer to hear of its check. */
const PATIENCE_MS = 5000

/**
 * After an agent was saved: shows the safety check when the author must know of it, and is still there. Never fails.
 */
export async function checkReviewAfterCreate(
  page: Pick<Page, 'isCurrent'>,
  options: Omit<ReviewSheetOptions, 'initial'>,
): Promise<ContentReviewStatus | undefined> {
  const status = await fetchReviewStatus(options, AbortSignal.timeout(PATIENCE_MS)).catch(() => undefined)
  if (!status || !reviewNeedsSheet(status) || !page.isCurrent()) return status
  return showReviewStatusSheet({ ...options, initial: status })
}
