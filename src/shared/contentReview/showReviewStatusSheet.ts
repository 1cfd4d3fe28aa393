import { loadOrTell } from '@/ui/feedback'
import type { ReviewedAgent } from './api'
import type { ContentReviewStatus } from './contentReview'

export interface ReviewSheetOptions extends ReviewedAgent {
  /** What "去修改" does once the sheet has closed; without it there is no such button. */
  readonly onEdit?: () => void
  /** The same for "开始聊天", which stands there once the check has passed. */
  readonly onChat?: () => void
  /** A status that is known already. */
  readonly initial?: ContentReviewStatus
}

/**
 * Shows how the safety check of an agent stands, and follows it. Answers the latest that is known of it. The sheet loads
 * when it is needed: the home page's cards lead here, and few ever do.
 */
export async function showReviewStatusSheet(options: ReviewSheetOptions): Promise<ContentReviewStatus | undefined> {
  const sheet = await loadOrTell(() => import('./ContentReviewSheet'))
  return sheet ? sheet.openContentReviewSheet(options) : options.initial
}
