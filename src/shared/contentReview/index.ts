import type { Page } from '@/core/router'
import { fetchReviewStatus } from './api'
import { type ContentReviewStatus, reviewNeedsSheet } from './contentReview'
import { type ReviewSheetOptions, showReviewStatusSheet } from './showReviewStatusSheet'

export { fetchReviewStatus } from './api'
export { type AgentKind, commandReviewStates } from './contentReview'
export { agentReviewLabel, commandReviewLabel, ReviewStatusBadges } from './ReviewStatusBadges'
export { followReview, heardReview } from './reviewProgress'
export { showReviewStatusSheet } from './showReviewStatusSheet'

/** The agent is already saved, so its author shouldn't wait longer for the check. */
const PATIENCE_MS = 5000

/** Call this after an agent was saved. Shows its safety check if the author must know about it. Never throws. */
export async function checkReviewAfterCreate(
  page: Pick<Page, 'isCurrent'>,
  options: Omit<ReviewSheetOptions, 'initial'>,
): Promise<ContentReviewStatus | undefined> {
  const status = await fetchReviewStatus(options, AbortSignal.timeout(PATIENCE_MS)).catch(() => undefined)
  if (!status || !reviewNeedsSheet(status) || !page.isCurrent()) return status
  return showReviewStatusSheet({ ...options, initial: status })
}
