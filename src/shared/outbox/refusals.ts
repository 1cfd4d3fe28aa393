import { ApiException, PhoneBindRequiredError, RequestFailure, UnclearAnswerError } from '@/core/api'
import type { Verdict } from './entry'

/**
 * Whether the service itself has refused. After a missing or incomplete answer, or if a gateway gave up, the request
 * may have been carried out: then don't say that it failed, and don't send it as something new.
 */
export function isRefusal(error: unknown): boolean {
  if (error instanceof PhoneBindRequiredError) return true
  if (error instanceof UnclearAnswerError) return false
  const failure = error instanceof ApiException ? error.cause : error
  if (failure instanceof RequestFailure) return failure.answer !== undefined && failure.answer.status < 500
  return error instanceof ApiException
}

/** The state of an entry after a failure, unless its feature has its own `judge`. */
export const judgeFailure = (error: unknown): Verdict =>
  isRefusal(error) ? { state: 'refused', reason: error instanceof Error ? error.message : '' } : { state: 'doubtful' }
