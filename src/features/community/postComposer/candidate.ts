/*
 * Turns the service's loosely typed answers about agents into the records that the picker and the
 * composer use, and picks the text that explains a refusal. Candidates are read page by page, and
 * a chosen one becomes the reference that is kept with the post.
 */
import { readClearBool, readUnlessNo } from '@/core/fields'
import { asJsonObject, type JsonObject, readInt, readObjectList, readOptionalText, readText, textOf } from '@/core/json'
import { readIntro } from '@/features/community/posts'
import type { PostAgentRef } from '@/shared/records/references'

/** Agents that the user has created, or has chatted with. */
export type CandidateTab = 'own' | 'linked'

export interface PostAgentCandidate {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly intro: string
  readonly connectCount: number
  readonly relation: 'OWN' | 'LINKED'
  readonly eligible: boolean
  readonly ineligibleReason: string | undefined
}

export interface CandidatePage {
  readonly items: readonly PostAgentCandidate[]
  readonly hasMore: boolean
  /** Whether a post must recommend an agent. Undefined if the service doesn't say. */
  readonly requireAgent: boolean | undefined
}

/**
 * A relation other than LINKED, even a missing one, is read as OWN, so toPostAgent gives that
 * agent the role AUTHOR.
 */
const readCandidate = (item: JsonObject): PostAgentCandidate => ({
  agentId: readText(item.model_id),
  name: readText(item.name, '智能体'),
  avatarUrl: readText(item.avatar_url),
  intro: readIntro(item.intro),
  connectCount: readInt(item.connect_count),
  relation: textOf(item.relation).trim().toUpperCase() === 'LINKED' ? 'LINKED' : 'OWN',
  eligible: readUnlessNo(item.eligible),
  ineligibleReason: readOptionalText(item.ineligible_reason),
})

export function readCandidatePage(data: unknown): CandidatePage | undefined {
  const answer = asJsonObject(data)
  // An answer without a list of items gives undefined and not an empty page, so fetchCandidates
  // reports it in the same way as a 404.
  if (!Array.isArray(answer?.items)) return undefined
  // The id is the key in the paged list and is needed for the check, so entries without one are
  // dropped.
  const items = readObjectList(answer.items, readCandidate).filter(({ agentId }) => agentId !== '')
  // A page with no usable items ends the list even if has_more is true, so that loading can't go
  // on through empty pages.
  return {
    items,
    hasMore: readClearBool(answer.has_more) === true && items.length > 0,
    requireAgent: readClearBool(answer.require_agent),
  }
}

export const toPostAgent = (candidate: PostAgentCandidate): PostAgentRef => ({
  agentId: candidate.agentId,
  name: candidate.name,
  avatarUrl: candidate.avatarUrl,
  intro: candidate.intro,
  connectCount: candidate.connectCount,
  role: candidate.relation === 'OWN' ? 'AUTHOR' : 'RECOMMEND',
  available: true,
  unavailableReason: '',
})

export interface Eligibility {
  readonly eligible: boolean
  readonly reasonCode: string
  readonly message: string
}

/** Messages for error codes that the service sends without a text. */
const REASONS: Readonly<Record<string, string>> = {
  40061: '请先选择要推荐的智能体',
  40062: '这个智能体暂未公开，不能推荐',
  40063: '和 TA 聊满 5 句后才能推荐',
  40064: '无法推荐这个智能体',
  42601: '请升级到最新版本后再发帖',
}

/**
 * Numbers and strings both work: 40063 and " 40063 " find the same text. An undefined code becomes
 * the key "undefined", which has no entry.
 */
export const reasonText = (code: number | string | undefined): string | undefined => REASONS[`${code}`.trim()]

/**
 * The service's own text comes first. With the message "  " and the reasonCode "40062", the
 * trimmed message is empty, so the text for 40062 is used; an unknown code ends at the general
 * sentence.
 */
export const ineligibleText = ({ message, reasonCode }: Eligibility): string =>
  message.trim() || (reasonText(reasonCode) ?? '暂时不能推荐这个智能体')
