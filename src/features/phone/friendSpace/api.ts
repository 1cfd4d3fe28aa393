import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { pickText, pickTextOr, readClearBool } from '@/core/fields'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { readSpaceComment, readSpacePost, readSpacePosts, type SpaceComment, type SpacePost } from './spacePost'

/** The first page has the newest posts. */
const NEWEST = { page: 1, page_size: 20 }

export const fetchSpaceFeed = async (): Promise<SpacePost[]> =>
  readSpacePosts(await raisingCall('加载失败', apiGet('/deziv/dynamic/list', { query: NEWEST })))

export const fetchAgentPosts = async (agentId: string): Promise<SpacePost[]> =>
  readSpacePosts(
    await raisingCall('加载失败', apiGet('/deziv/dynamic/agent', { query: { model_id: agentId, ...NEWEST } })),
  )

const about = (postId: string) => ({ query: { dynamic_id: postId } })

export const fetchSpacePost = async (postId: string): Promise<SpacePost> =>
  readSpacePost(await askObject('动态加载失败', apiGet('/deziv/dynamic/detail', about(postId))))

/**
 * Each request toggles the like, so it must never be sent twice. Returns whether the post is liked now, or undefined if
 * the answer doesn't say. The fallback for errors is empty, because each page has its own.
 */
export const flipSpaceLike = async (postId: string): Promise<boolean | undefined> =>
  readClearBool(await raisingCall('', apiGet('/deziv/dynamic/like', about(postId))))

export interface SpaceCommentDraft {
  readonly text: string
  readonly replyTo: { readonly id: string; readonly name: string } | undefined
}

export async function sendSpaceComment(
  postId: string,
  { text, replyTo }: SpaceCommentDraft,
  requestId: string,
): Promise<SpaceComment> {
  const body = {
    request_id: requestId,
    dynamic_id: postId,
    content: text,
    reply_to_id: replyTo?.id ?? null,
    reply_to_name: replyTo?.name ?? null,
  }
  return readSpaceComment(await askObject('', apiPost('/deziv/dynamic/comment', { body })))
}

export const deleteSpacePost = (postId: string): Promise<unknown> =>
  raisingCall('删除失败，请稍后重试', apiPost('/deziv/dynamic/delete', about(postId)))

export interface SpacePostDraft {
  readonly content: string
  readonly images: readonly string[]
  /** Undefined if all friends may see it, empty if none may. */
  readonly visibleAgentIds?: readonly string[]
}

export async function publishSpacePost(draft: SpacePostDraft): Promise<undefined> {
  const call = apiPost('/deziv/dynamic/publish', { body: { ...draft }, options: { receiveTimeout: 15_000 } })
  await raisingCall('发布失败，请重试', call)
}

export interface SpaceOwner {
  readonly name: string
  readonly account: string
  readonly avatarUrl: string | undefined
  readonly coverUrl: string | undefined
}

export async function fetchSpaceOwner(agentId: string): Promise<SpaceOwner> {
  const call = apiGet('/phone/getQQDetail', { query: { model_id: agentId } })
  const answer = await askObject('加载失败，请稍后重试', call)
  const fields = findRecord(answer)
  return {
    name: pickTextOr(fields, ['remark', 'remark_name', 'remarkName', 'model_name', 'modelName', 'name'], '智能体'),
    account: pickTextOr(fields, ['model_account', 'modelAccount', 'qq_account', 'qqAccount'], agentId),
    avatarUrl: pickText(fields, ['avatar_url', 'avatarUrl', 'avatar']),
    coverUrl: pickText(fields, ['bg_url', 'bgUrl', 'background_url', 'backgroundUrl']),
  }
}
