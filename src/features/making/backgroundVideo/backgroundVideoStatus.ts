import { asJsonObject, type JsonObject, readRawText } from '@/core/json'

/** The video behind the user's own page, as the service has it, and what it would take. */
export interface BackgroundVideoStatus {
  readonly liveVideoUrl: string
  /** Waits for its review, or was rejected. */
  readonly pendingVideoUrl: string
  readonly pendingCoverUrl: string
  /** "PENDING_REVIEW" and "REJECTED" mean something; anything else is no review. */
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

/** Limits that an answer leaves out stay as they were. */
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
