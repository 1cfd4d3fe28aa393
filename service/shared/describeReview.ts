import type { Agent } from '../world/records'

const STATUS_NUMBERS = { REVIEWING: 0, REJECTED: 2, PRIVATE: 5 } as const

/** The state of an agent's reviews, in the numbers of the API. */
export const describeReview = ({ status, safetyState = 1 }: Agent) => ({
  pre_status: status ? STATUS_NUMBERS[status] : 1,
  content_review_state: safetyState,
  side_summary_state: 1,
})
