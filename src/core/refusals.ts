import { ApiException, hasCode, RequestFailure } from './api/failures'
import { asJsonObject, textOf } from './json'

/** Refusals that more than one feature knows by name. */

/** The service doesn't offer this function (yet): "emergency-contact", "model-disclosure", "content-report/…". */
export class ComplianceFeatureUnavailable extends Error {
  override name = 'ComplianceFeatureUnavailable'
  constructor(readonly feature: string) {
    super(feature)
  }
  override toString() {
    return `ComplianceFeatureUnavailable(${this.feature})`
  }
}

/**
 * Whether the service has no such request at all, as opposed to refusing this one: it answers "no such post" with the
 * code 404 too, but only a missing request with that status.
 */
export const isEndpointMissing = (error: unknown): boolean =>
  error instanceof ApiException &&
  error.cause instanceof RequestFailure &&
  [404, 405, 501].includes(error.cause.answer?.status ?? 0)

/** The service knows no such thing (any more): a record that still shows it is older than that, and leaves. */
export const isGone = (error: unknown): boolean =>
  error instanceof ApiException && hasCode(error, 404) && !isEndpointMissing(error)

export class CommentsClosedException extends Error {
  override name = 'CommentsClosedException'
  constructor() {
    super('作者已关闭评论区')
  }
  override toString() {
    return this.message
  }
}

const COMMENTS_CLOSED_CODE = '40350'

export function isCommentsClosed(error: unknown): boolean {
  if (error instanceof CommentsClosedException) return true
  if (!(error instanceof ApiException)) return false
  return [error.code, asJsonObject(error.data)?.code].some((code) => textOf(code) === COMMENTS_CLOSED_CODE)
}
