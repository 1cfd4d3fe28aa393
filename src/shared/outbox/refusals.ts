import { ApiException, hasCode, PhoneBindRequiredError, RequestFailure, UnclearAnswerError } from '@/core/api'
import { asJsonObject } from '@/core/json'
import type { Verdict } from './entry'

/**
 * Whether the service itself has said no. Without an answer, behind a gateway that gave up, or after half a stream
 * nobody knows: then nothing may be called failed, nor be sent as something new.
 */
export function isRefusal(error: unknown): boolean {
  if (error instanceof PhoneBindRequiredError) return true
  if (error instanceof UnclearAnswerError) return false
  const failure = error instanceof ApiException ? error.cause : error
  if (failure instanceof RequestFailure) return failure.answer !== undefined && failure.answer.status < 500
  return error instanceof ApiException
}

/**
 * Whether a request was turned away before the service looked at it: it came too often, its session had ended, or
 * something in between refused it, whose answers are no JSON. To a repeat that says nothing of what went out before:
 * under a new id it would be paid twice.
 */
export function isTurnedAway(error: unknown): boolean {
  const failure = error instanceof ApiException ? error.cause : error
  const answer = failure instanceof RequestFailure ? failure.answer : undefined
  return hasCode(error, 401, 429) || (answer !== undefined && !asJsonObject(answer.body))
}

/** What a failure means for an entry, where a feature knows no better. */
export const judgeFailure = (error: unknown): Verdict =>
  isRefusal(error) ? { state: 'refused', reason: error instanceof Error ? error.message : '' } : { state: 'doubtful' }
