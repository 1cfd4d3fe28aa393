import { loadOrTell } from '@/ui/feedback'
import type { ReviewedAgent } from './api'
import type { ContentReviewStatus } from './contentReview'

export interface ReviewSheetOptions extends ReviewedAgent {
  /** Called when the user has tapped "去修改" and the sheet has closed. Without this, the button is missing. */
  readonly onEdit?: () => void
  /** The same for "开始聊天", which appears when the check has passed. */
  readonly onChat?: () => void
  /** The status, if it is already known. */
  readonly initial?: ContentReviewStatus
}

/**
 * Shows the safety check of an agent and follows it. Returns the latest known status. The code of the sheet is loaded
 * on demand, because the home page can open it but rarely does.
 */
export async function showReviewStatusSheet(options: ReviewSheetOptions): Promise<ContentReviewStatus | undefined> {
  const sheet = await loadOrTell(() => import('./ContentReviewSheet'))
  return sheet ? sheet.openContentReviewSheet(options) : options.initial
}
