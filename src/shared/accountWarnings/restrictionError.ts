import { type ChatRestriction, parseRestriction, restrictionFromEnvelope } from '@/core/accountWarnings'
import { ApiException } from '@/core/api'

function restrictionFromError(error: unknown): ChatRestriction | undefined {
  if (!(error instanceof ApiException)) return undefined
  return restrictionFromEnvelope(error.data) ?? parseRestriction(error.code, error.data, error.message)
}

/** The sheet for it is already on the screen: the caller shows nothing of its own. */
export const isRestrictionError = (error: unknown): boolean => restrictionFromError(error) !== undefined
