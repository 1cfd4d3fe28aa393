/*
 * Turns the service's answer about friend requests into `FriendRequest` records, and gives the
 * texts that describe them. `readFriendRequests` finds the list in the answer and passes each
 * object to `readRequest`, which accepts several spellings of most fields. The many possible
 * status words are reduced to three states here, so that the pages need to know only those.
 */
import { pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, readObjectList, readText } from '@/core/json'
import { requireId } from '@/core/requireId'
import { findList } from '@/shared/microChat/records/findList'
import { formatWrittenAge } from '@/ui/text/times'

export type RequestState = 'waiting' | 'added' | 'rejected'

/** A friend request that the user has sent to an agent. */
export interface FriendRequest {
  readonly id: string
  readonly agentId: string
  readonly name: string
  /**
   * Undefined if the answer has no picture address.
   */
  readonly avatarUrl: string | undefined
  readonly words: string
  /**
   * The name that the user chose for the agent when sending the request.
   */
  readonly remark: string
  readonly state: RequestState
  /** The agent's reason for a refusal, or empty if it gives none. */
  readonly refusal: string
  /** As formatted by the service. */
  readonly createdAt: string
}

/**
 * Compared with lower-cased text, so Latin entries must be in lower case here and in `REJECTED`.
 */
const ADDED = ['1', 'added', 'add', 'pass', 'passed', 'approved', 'accept', 'accepted', '已添加', '通过', '已通过']
const REJECTED = ['2', 'reject', 'rejected', 'refuse', 'refused', 'deny', 'denied', '被拒绝', '拒绝', '未通过']

/**
 * Case doesn't matter: "Approved" becomes "approved" and gives `added`. A word in neither list, or
 * no status, counts as `waiting`, so a new word for an outcome must be added to a list.
 */
function readState(value: unknown): RequestState {
  const word = readText(value).toLowerCase()
  if (ADDED.includes(word)) return 'added'
  return REJECTED.includes(word) ? 'rejected' : 'waiting'
}

/**
 * The keys are alternatives for the same value. For the name, the remark is the last one before
 * the fixed text.
 */
const readRequest = (fields: JsonObject): FriendRequest => ({
  id: requireId(fields.id),
  agentId: pickTextOr(fields, ['model_id', 'modelId']),
  name: pickTextOr(fields, ['model_name', 'modelName', 'name', 'remark'], '已失效的智能体'),
  avatarUrl: pickText(fields, ['avatar_url', 'avatarUrl']),
  words: pickTextOr(fields, ['verify_message', 'verifyMessage']),
  remark: pickTextOr(fields, ['remark']),
  state: readState(fields.status),
  refusal: pickTextOr(fields, ['reject_message', 'rejectReason', 'reject_reason']),
  createdAt: pickTextOr(fields, ['create_time', 'created_at', 'createdAt']),
})

/**
 * The keys are the places where the list may stand in the answer.
 */
export const readFriendRequests = (answer: unknown): FriendRequest[] =>
  readObjectList(findList(answer, ['result', 'data', 'records', 'list', 'rows', 'items']), readRequest)

export const formatRequestTime = ({ createdAt }: Pick<FriendRequest, 'createdAt'>, now?: Date): string =>
  formatWrittenAge(createdAt, now)

/**
 * Also the fallback for a refusal without a reason, so a change to `rejected` shows in two lines
 * of the card.
 */
export const OUTCOMES: Readonly<Record<RequestState, string>> = {
  waiting: '申请已发送，等待对方验证',
  added: '对方已通过，你们已成为好友',
  rejected: '对方拒绝了你的好友申请',
}

/**
 * With an empty `refusal`, the text reads "拒绝原因：对方拒绝了你的好友申请".
 */
export const describeRefusal = ({ refusal }: FriendRequest): string => `拒绝原因：${refusal || OUTCOMES.rejected}`
