import { pickInt } from '@/core/fields'
import { asyncHolder } from '@/core/holders'
import { isAbsent, type JsonObject, parseWhole, readObjectList, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { fetchMyModels } from './api'

/** `nomal` means approved. The misspelling is used everywhere. */
export type OwnAgentReview = 'reviewing' | 'nomal' | 'rejected' | 'private'

/** One of the user's own agents. */
export interface MyAgentSummary {
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectCount: number
  readonly review: OwnAgentReview
  /** Shown first on the user's page. */
  readonly pinned: boolean
  readonly listedPublicly: boolean
  /** Whether a heat boost can be bought for it. */
  readonly boostable: boolean
  readonly cardType: CardType | undefined
  /** States of the safety check: of the agent's texts, and of its commands and rules. See `shared/contentReview`. */
  readonly contentReviewState: number | undefined
  readonly sideSummaryState: number | undefined
}

const readWholeNumber = (value: unknown): number | undefined =>
  typeof value === 'number' ? Math.trunc(value) : parseWhole(textOf(value))

function readOwnAgentReview(value: unknown): OwnAgentReview {
  const states: readonly OwnAgentReview[] = ['reviewing', 'nomal', 'rejected']
  return states[readWholeNumber(value) ?? -1] ?? 'private'
}

/** Returns undefined for a record without an id, so that the other agents are still shown. */
export function parseMyAgent(object: JsonObject): MyAgentSummary | undefined {
  const { model_id: agentId, model_name: agentName, avatar_url: avatarUrl, connect_count: connectCount } = object
  if (typeof agentId !== 'string' || !agentId.trim()) return undefined
  const review = readOwnAgentReview(object.pre_status)
  const status = readWholeNumber(object.status)
  return {
    agentId,
    agentName: textOf(agentName),
    avatarUrl: textOf(avatarUrl),
    introduction: stripHtmlMarkup(textOf(object.model_introduction)),
    connectCount: readWholeNumber(connectCount) ?? 0,
    review,
    pinned: !isAbsent(object.profile_pinned_at),
    listedPublicly:
      review === 'nomal' && (isAbsent(object.status) || status === 1) && textOf(object.report_hidden) !== '1',
    boostable:
      status === 1 &&
      (readWholeNumber(object.pre_status) ?? 1) === 1 &&
      (readWholeNumber(object.report_hidden) ?? 0) === 0,
    cardType: normalizeCardType(object.card_type),
    contentReviewState: pickInt(object, ['content_review_state', 'contentReviewState']),
    sideSummaryState: pickInt(object, ['side_summary_state', 'sideSummaryState']),
  }
}

export async function fetchMyAgents(): Promise<readonly MyAgentSummary[]> {
  return readObjectList(await fetchMyModels(), parseMyAgent).filter((agent) => agent !== undefined)
}

/** The agents that the user has made. Call `refresh()` after one was created, changed, pinned or given up. */
export const ownAgents = perUser(() => asyncHolder<readonly MyAgentSummary[]>(fetchMyAgents))
