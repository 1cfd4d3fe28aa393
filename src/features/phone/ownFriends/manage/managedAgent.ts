/*
 * Turns the service's answer into ManagedAgent records and offers what the list needs of them: a
 * visibility, a label for the last change and a search. readManagedAgents finds the list in the
 * answer and reads each entry with readManagedAgent, which accepts several spellings of a field
 * and fills gaps with a default text or 0. changeLabel and findAgents work on the finished records
 * and don't change them.
 */
import { pickInt, pickMessageText, pickMessageTextOr } from '@/core/fields'
import { type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { findList } from '@/shared/microChat/records/findList'
import { readAgentTags } from '@/shared/microChat/records/tags'
import { formatWrittenAge } from '@/ui/text/times'
import { readPublicFlag } from '../publicFlag'

export type Visibility = '公开' | '私密' | '审核中' | '审核不通过'

export const REVIEWING = 0
export const REJECTED = 2
const PRIVATE = 5

/** One of the user's own agents in the messenger. */
export interface ManagedAgent {
  readonly agentId: string
  readonly name: string
  readonly subtitle: string
  readonly introduction: string
  readonly signature: string
  readonly tags: readonly string[]
  readonly visibility: Visibility
  /** 0 while it is being reviewed, 2 if it was rejected, 5 if it is private. */
  readonly reviewStatus: number | undefined
  /**
   * Follows from status 5 alone. An agent that is 私密 because its public flag is off has false
   * here.
   */
  readonly isPrivate: boolean
  readonly rejectReason: string
  /** As formatted by the service. */
  readonly changedAt: string
  readonly chatCount: number
  /** How many users have it as a friend. */
  readonly addCount: number
  readonly avatarUrl: string | undefined
  /** The states of the safety checks for a private agent's texts and for its commands. */
  readonly contentState: number | undefined
  readonly commandState: number | undefined
}

/**
 * The review status goes first: 0 and 2 give their own visibility whatever the public flag says,
 * and 5 gives 私密 even if the flag is on. With another status, or none, the flag decides.
 */
function readVisibility(reviewStatus: number | undefined, fields: JsonObject): Visibility {
  if (reviewStatus === REVIEWING) return '审核中'
  if (reviewStatus === REJECTED) return '审核不通过'
  return reviewStatus !== PRIVATE && readPublicFlag(fields) ? '公开' : '私密'
}

/**
 * Passed ahead of CREATED, so that the time of creation is a fallback for agents without a time of
 * change.
 */
const CHANGED = ['updated_at', 'updatedAt', 'update_time', 'updateTime']
const CREATED = ['created_at', 'createdAt', 'create_time', 'createTime']

function readManagedAgent(fields: JsonObject): ManagedAgent {
  const pick = (fallback: string, ...keys: string[]) => pickMessageTextOr(fields, keys, fallback)
  // A missing count becomes 0. The review states are read without this default, because there 0
  // has a meaning of its own and must differ from a missing state.
  const count = (...keys: string[]) => pickInt(fields, keys) ?? 0
  const reviewStatus = pickInt(fields, ['pre_status', 'preStatus', 'audit_status', 'auditStatus'])
  return {
    agentId: requireId(pick('', 'id', 'model_id', 'modelId', 'phone_id', 'phoneId', 'deziv_id', 'dezIVId')),
    name: pick('未命名智能体', 'model_name', 'modelName', 'name', 'agent_name', 'agentName'),
    subtitle: pick('智能体', 'subtitle', 'model_subtitle', 'modelSubtitle', 'model_type', 'modelType'),
    introduction: pick('暂无介绍', 'model_introduce', 'modelIntroduce', 'intro', 'introduce', 'description'),
    signature: pick('暂无个性签名', 'model_sign', 'modelSign', 'signature', 'sign'),
    tags: readAgentTags(fields),
    visibility: readVisibility(reviewStatus, fields),
    reviewStatus,
    isPrivate: reviewStatus === PRIVATE,
    rejectReason: pick(
      '',
      'pre_reason',
      'preReason',
      'reject_reason',
      'rejectReason',
      'audit_reason',
      'auditReason',
      'reason',
    ),
    changedAt: pick('', ...CHANGED, ...CREATED),
    chatCount: count('chat_number', 'chatNumber', 'chats', 'chat_count', 'chatCount', 'talk_count', 'talkCount'),
    addCount: count(
      'connect_number',
      'connectNumber',
      'added_count',
      'addedCount',
      'followers',
      'follower_count',
      'followerCount',
      'add_count',
      'addCount',
      'use_count',
      'useCount',
    ),
    avatarUrl: pickMessageText(fields, [
      'avatar_url',
      'avatarUrl',
      'avatar',
      'head_url',
      'headUrl',
      'model_avatar',
      'modelAvatar',
    ]),
    contentState: pickInt(fields, ['content_review_state', 'contentReviewState']),
    commandState: pickInt(fields, ['side_summary_state', 'sideSummaryState']),
  }
}

export const readManagedAgents = (answer: unknown): ManagedAgent[] =>
  readObjectList(findList(answer, ['result', 'data', 'list', 'records', 'rows', 'items']), readManagedAgent)

/**
 * An agent without a time is labelled 刚刚. A change at 09:05:30 seen at 09:07:00 gives 1分钟前.
 * Passing now makes the label independent of the clock.
 */
export const changeLabel = ({ changedAt }: ManagedAgent, now?: Date): string =>
  changedAt ? formatWrittenAge(changedAt, now) : '刚刚'

/**
 * The visibilities and 全部, which findAgents takes as no filter.
 */
export const FILTERS = ['全部', '公开', '私密', '审核中', '审核不通过'] as const
export type Filter = (typeof FILTERS)[number]

/** In the service's order. */
export function findAgents(agents: readonly ManagedAgent[], filter: Filter, query: string): ManagedAgent[] {
  // An empty query stays an empty text, which each text contains, so the filter alone decides
  // then.
  const wanted = query.trim().toLowerCase()
  // The tags are joined with spaces before the search, so the query 夜 猫 also matches the
  // neighbouring tags 夜 and 猫.
  return agents.filter(({ visibility, name, subtitle, introduction, signature, tags }) => {
    if (filter !== '全部' && filter !== visibility) return false
    return [name, subtitle, introduction, signature, tags.join(' ')].some((text) => text.toLowerCase().includes(wanted))
  })
}
