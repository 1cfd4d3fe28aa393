import { type ChatRestriction, parseRestriction, restrictionFromEnvelope } from '@/core/accountWarnings'
import { ApiException } from '@/core/api'

function restrictionFromError(error: unknown): ChatRestriction | undefined {
  if (!(error instanceof ApiException)) return undefined
  return restrictionFromEnvelope(error.data) ?? parseRestriction(error.code, error.data, error.message)
}

/**
 * Whether the service has refused because of a restriction. A sheet tells the user automatically, so callers show
 * nothing.
 */
export const isRestrictionError = (error: unknown): boolean => restrictionFromError(error) !== undefined
