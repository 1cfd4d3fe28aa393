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
 * True when the service doesn't know this request at all. For "no such post" it answers code 404 with a normal status,
 * only an unknown request has the status 404.
 */
export const isEndpointMissing = (error: unknown): boolean =>
  error instanceof ApiException &&
  error.cause instanceof RequestFailure &&
  [404, 405, 501].includes(error.cause.answer?.status ?? 0)

/** True when the service says that the record doesn't exist (any more). Screens that still show it should remove it. */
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
