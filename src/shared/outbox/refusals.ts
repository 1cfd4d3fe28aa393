import {
  ApiException,
  failureKindOf,
  hasCode,
  PhoneBindRequiredError,
  RequestFailure,
  UnclearAnswerError,
} from '@/core/api'
import { asJsonObject } from '@/core/json'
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

/**
 * Whether a request was refused before the service looked at it: because of too many requests, an expired session, or a
 * firewall, whose answers aren't JSON. If it was a repeat, the first try may have worked: a new id would be paid again.
 */
export function isTurnedAway(error: unknown): boolean {
  const failure = error instanceof ApiException ? error.cause : error
  const answer = failure instanceof RequestFailure ? failure.answer : undefined
  return hasCode(error, 401, 429) || (answer !== undefined && !asJsonObject(answer.body))
}

/** Whether a gateway or the app itself gave up waiting for an answer. Then the request may still arrive. */
export const isGivenUp = (error: unknown): boolean => hasCode(error, 504) || failureKindOf(error) === 'timeout'

/** The state of an entry after a failure, unless its feature has its own `judge`. */
export const judgeFailure = (error: unknown): Verdict =>
  isRefusal(error) ? { state: 'refused', reason: error instanceof Error ? error.message : '' } : { state: 'doubtful' }
