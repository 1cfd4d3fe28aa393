import { asJsonObject, type JsonObject, readRawText } from '@/core/json'

/** The background video of the user's page on the service, and the conditions for a new one. */
export interface BackgroundVideoStatus {
  readonly liveVideoUrl: string
  /** The video that is being reviewed or was rejected. */
  readonly pendingVideoUrl: string
  readonly pendingCoverUrl: string
  /** "PENDING_REVIEW" or "REJECTED". Any other value means that there was no review. */
  readonly pendingStatus: string
  readonly maxBytes: number
  readonly reviewEnabled: boolean
  readonly eligible: boolean
  readonly ineligibleReasons: readonly string[]
}

export const UNKNOWN_STATUS: BackgroundVideoStatus = {
  liveVideoUrl: '',
  pendingVideoUrl: '',
  pendingCoverUrl: '',
  pendingStatus: '',
  maxBytes: 12 * 1024 * 1024,
  reviewEnabled: true,
  eligible: true,
  ineligibleReasons: [],
}

/** Limits that are missing in the answer stay as they were. */
export function readBackgroundVideoStatus(data: JsonObject, known: BackgroundVideoStatus): BackgroundVideoStatus {
  const { max_bytes: maxBytes, eligibility } = data
  const rights = asJsonObject(eligibility)
  return {
    liveVideoUrl: readRawText(data.background_video_url),
    pendingVideoUrl: readRawText(data.pending_video_url),
    pendingCoverUrl: readRawText(data.pending_cover_url),
    pendingStatus: readRawText(data.pending_status),
    maxBytes: typeof maxBytes === 'number' ? Math.trunc(maxBytes) : known.maxBytes,
    reviewEnabled: data.review_enabled !== false,
    eligible: rights ? rights.eligible === true : known.eligible,
    ineligibleReasons: rights
      ? Array.isArray(rights.reasons)
        ? rights.reasons.map((reason) => readRawText(reason))
        : []
      : known.ineligibleReasons,
  }
}
