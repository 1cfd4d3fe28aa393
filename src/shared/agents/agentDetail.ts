import { ApiException } from '@/core/api'
import { pickInt, readTruthy } from '@/core/fields'
import { asyncHolder, holderFamily } from '@/core/holders'
import { asJsonObject, type JsonObject, textOf } from '@/core/json'
import { session } from '@/core/session'
import { DELETED_USER_NAME } from '@/shared/people/deletedUser'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'
import { readTagNames } from './agentCard'
import { agentLikes } from './agentLikes'
import { fetchAgentInfo } from './api'

export type AgentReviewState = 'normal' | 'reviewing' | 'rejected'

/** Everything that the service says about an agent, for its page, its chat and its comments. */
export interface AgentDetail {
  readonly agentId: string
  readonly agentName: string
  /** Also the background of its page and its chat. */
  readonly avatarUrl: string
  readonly backgroundVideoUrl: string
  /** Can contain HTML if `hasBeauty` is true. */
  readonly introduction: string
  readonly motto: string
  readonly openingRemarks: string
  readonly tags: readonly string[]
  readonly hasBeauty: boolean
  readonly hasVoice: boolean
  /** Whether scripts may run in the agent's HTML, which is always shown in a sandbox. */
  readonly allowScript: boolean
  readonly authorId: string
  /** The name to show for the author, even if the author is gone. */
  readonly authorName: string
  /** "@" with the author's name; empty without a name. */
  readonly authorHandle: string
  readonly authorDeleted: boolean
  /** The author has given up the agent. */
  readonly authorReleased: boolean
  /** Whether the agent is the user's own. */
  readonly hasAuthor: boolean
  readonly authorAvatarUrl: string
  readonly authorAvatarFrameKey: string
  readonly authorAvatarFrameUrl: string
  readonly authorTitle: UserTitle | undefined
  /** A text in the service's own format. */
  readonly createAt: string
  readonly connectCount: number
  readonly chatCount: number
  readonly likeCount: number
  readonly liked: boolean
  readonly isPrivate: boolean
  readonly reviewState: AgentReviewState
  readonly cardType: CardType | undefined
  readonly forceTokenBilling: boolean
  /** See `shared/contentReview`. */
  readonly contentReviewState: number | undefined
  readonly sideSummaryState: number | undefined
  readonly commentsClosed: boolean
}

const AUTHOR_LEFT_NAME = '作者已离开'

/** Returns the name to show, also for authors who are gone. */
function authorLabel(object: JsonObject, fallback: string): string {
  if (object.author_released === true) return AUTHOR_LEFT_NAME
  if (object.author_deleted === true) return DELETED_USER_NAME
  return textOf(object.author_name).trim() || fallback
}

const PRIVATE = 5

/** Accepts missing fields, because one of them must not make the agent's page and chat unusable. */
export function parseAgentDetail(agentId: string, object: JsonObject): AgentDetail {
  const name = textOf(object.author_name).trim()
  const handle = authorLabel(object, '')
  const preStatus = pickInt(object, ['pre_status'])
  return {
    agentId,
    agentName: textOf(object.model_name),
    avatarUrl: textOf(object.avatar_url),
    backgroundVideoUrl: textOf(object.background_video_url),
    introduction: textOf(object.model_introduction),
    motto: textOf(object.model_motto),
    openingRemarks: textOf(object.model_opening_remarks),
    tags: readTagNames(object.tag_names),
    hasBeauty: readTruthy(object.has_beauty),
    hasVoice: readTruthy(object.has_voice),
    // unlike `readTruthy`, this only accepts a clear yes
    allowScript: object.allow_script === true || object.allow_script === 1,
    authorId: textOf(object.author_id),
    authorName: authorLabel(object, '神秘旅客'),
    authorHandle: handle && `@${handle}`,
    authorDeleted: object.author_deleted === true || name === DELETED_USER_NAME,
    authorReleased: object.author_released === true || name === AUTHOR_LEFT_NAME,
    hasAuthor: object.has_author === true,
    authorAvatarUrl: textOf(object.author_avatar_url),
    authorAvatarFrameKey: textOf(object.author_avatar_frame_key),
    authorAvatarFrameUrl: textOf(object.author_avatar_frame_url),
    authorTitle: readTitleFromRecord(object),
    createAt: textOf(object.create_at),
    connectCount: pickInt(object, ['connect_count']) ?? 0,
    chatCount: pickInt(object, ['chat_number']) ?? 0,
    likeCount: pickInt(object, ['like_count']) ?? 0,
    liked: readTruthy(object.vote_status),
    isPrivate: preStatus === PRIVATE,
    reviewState: preStatus === 0 ? 'reviewing' : preStatus === 2 ? 'rejected' : 'normal',
    cardType: normalizeCardType(object.card_type),
    forceTokenBilling: object.force_token_billing === true || textOf(object.force_token_billing) === '1',
    contentReviewState: pickInt(object, ['content_review_state', 'contentReviewState']),
    sideSummaryState: pickInt(object, ['side_summary_state', 'sideSummaryState']),
    commentsClosed: readTruthy(object.comments_closed ?? object.commentsClosed),
  }
}

export const NO_AGENT: AgentDetail = parseAgentDetail('', {})

export async function fetchAgentDetail(agentId: string): Promise<AgentDetail> {
  const { success, data, code } = await fetchAgentInfo(agentId)
  const object = success ? asJsonObject(data) : undefined
  if (!object) throw new ApiException('该智能体不存在或已不可访问', code, data)
  return parseAgentDetail(agentId, object)
}

const loadAgentDetail = (agentId: string): Promise<AgentDetail> =>
  agentLikes.renewedBy(
    () => fetchAgentDetail(agentId),
    ({ liked }) => [[agentId, liked]],
  )

/** For screens without the agent's details: lists don't say which agents the user likes. */
export async function isAgentLiked(agentId: string): Promise<boolean> {
  const known = agentLikes.state.get().get(agentId)
  return known && !known.isRemembered ? known.on : (await loadAgentDetail(agentId)).liked
}

/**
 * The details of each agent, shared by all screens that show it: `agentDetails.hold(page, id)`. After an agent was
 * changed, call `announceSavedAgent(id)`.
 */
export const agentDetails = holderFamily((agentId: string) => asyncHolder(() => loadAgentDetail(agentId)))

session.onUserChange(() => {
  for (const detail of agentDetails.all()) detail.reset()
})
