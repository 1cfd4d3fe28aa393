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
import { fetchModelInfo } from './api'

export type AgentReviewState = 'normal' | 'reviewing' | 'rejected'

/** All that the service tells about one agent, for its page, its chat and its comments. */
export interface AgentDetail {
  readonly agentId: string
  readonly modelName: string
  /** Also the picture behind its page and its chat. */
  readonly avatarUrl: string
  readonly backgroundVideoUrl: string
  /** May hold HTML when `hasBeauty` says so. */
  readonly introduction: string
  readonly motto: string
  readonly openingRemarks: string
  readonly tags: readonly string[]
  readonly hasBeauty: boolean
  readonly hasVoice: boolean
  /** Whether scripts may run in what the agent writes as HTML, in its sandbox. */
  readonly allowScript: boolean
  readonly authorId: string
  /** What to show for the author, also when there is none any more. */
  readonly authorName: string
  /** "@" with the author's name; empty without a name. */
  readonly authorHandle: string
  readonly authorDeleted: boolean
  /** The author has given the agent away. */
  readonly authorReleased: boolean
  /** Whether it is the user's own. */
  readonly hasAuthor: boolean
  readonly authorAvatarUrl: string
  readonly authorAvatarFrameKey: string
  readonly authorAvatarFrameUrl: string
  readonly authorTitle: UserTitle | undefined
  /** As the service writes it. */
  readonly createAt: string
  readonly connectCount: number
  readonly chatCount: number
  readonly likeCount: number
  /** Whether this user likes it. */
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

/** The name to show for an author, also one who is gone. */
function authorLabel(object: JsonObject, fallback: string): string {
  if (object.author_released === true) return AUTHOR_LEFT_NAME
  if (object.author_deleted === true) return DELETED_USER_NAME
  return textOf(object.author_name).trim() || fallback
}

const PRIVATE = 5

/** Forgiving, because a single field that is missing must not close the agent's page and its chat. */
export function parseAgentDetail(agentId: string, object: JsonObject): AgentDetail {
  const name = textOf(object.author_name).trim()
  const handle = authorLabel(object, '')
  const preStatus = pickInt(object, ['pre_status'])
  return {
    agentId,
    modelName: textOf(object.model_name),
    avatarUrl: textOf(object.avatar_url),
    backgroundVideoUrl: textOf(object.background_video_url),
    introduction: textOf(object.model_introduction),
    motto: textOf(object.model_motto),
    openingRemarks: textOf(object.model_opening_remarks),
    tags: readTagNames(object.tag_names),
    hasBeauty: readTruthy(object.has_beauty),
    hasVoice: readTruthy(object.has_voice),
    // scripts run only where it is said clearly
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
  const { success, data, code } = await fetchModelInfo(agentId)
  const object = success ? asJsonObject(data) : undefined
  if (!object) throw new ApiException('该智能体不存在或已不可访问', code, data)
  return parseAgentDetail(agentId, object)
}

const loadAgentDetail = (agentId: string): Promise<AgentDetail> =>
  agentLikes.renewedBy(
    () => fetchAgentDetail(agentId),
    ({ liked }) => [[agentId, liked]],
  )

/** For what doesn't show the agent's own record: no list says which agents the user likes. */
export async function isAgentLiked(agentId: string): Promise<boolean> {
  const known = agentLikes.state.get().get(agentId)
  return known && !known.isRemembered ? known.on : (await loadAgentDetail(agentId)).liked
}

/**
 * One for each agent, shared by all who show it: `agentDetails.hold(page, id)`. Whoever changes an agent calls
 * `agentDetails.of(id).refresh()`.
 */
export const agentDetails = holderFamily((agentId: string) => asyncHolder(() => loadAgentDetail(agentId)))

session.onUserChange(() => {
  for (const detail of agentDetails.all()) detail.reset()
})
