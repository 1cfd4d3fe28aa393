/*
 * Wraps the service's requests for posts, polls, visibility and deletion. Answers go through the
 * parsers in `post`, and `raisingCall` gets the text for a failure. The list requests take a page
 * counted from zero and translate it into what their address expects.
 */
import { ApiException, apiGet, apiPost, failureKindOf, hasCode, raisingCall } from '@/core/api'
import { asJsonObject, readInt } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { removeSurely, setSurely } from '@/shared/outbox'
import {
  type CommunityPost,
  type PostDetail,
  type PostPoll,
  parsePostDetail,
  parsePostList,
  parsePostPoll,
} from './post'

const PAGE_SIZE = 10
const LIST_FAILED = '帖子加载失败，请稍后再试'

/**
 * `hasMore` depends on the records received, not on the posts parsed. If 10 arrive and one is
 * dropped for its missing id, the list still continues. A last page that is exactly full costs one
 * more request.
 */
const pageOf = (items: CommunityPost[], received: unknown, size = PAGE_SIZE): ListPage<CommunityPost> => ({
  items,
  hasMore: Array.isArray(received) && received.length >= size,
})

/** Despite its name, this request's `page` is the number of posts to skip. */
export async function fetchCommunityPage(page: number): Promise<ListPage<CommunityPost>> {
  // Page 0 sends 0, and page 1 sends 10.
  const query = { page: page * PAGE_SIZE, page_size: PAGE_SIZE }
  try {
    const data = await raisingCall(
      LIST_FAILED,
      apiGet('/post/getPostList', { query, options: { answerWithin: 15_000 } }),
    )
    return pageOf(parsePostList(data), data)
  } catch (error) {
    // A timeout gets its own text, and other errors are passed on unchanged.
    throw failureKindOf(error) === 'timeout' ? new ApiException('社区加载超时，请稍后重试') : error
  }
}

export async function fetchAuthorPosts(
  authorId: string,
  page: number,
  size = PAGE_SIZE,
): Promise<ListPage<CommunityPost>> {
  // Here the service counts pages from one, so page 0 is sent as 1.
  const query = { author_id: authorId, page: page + 1, page_size: size }
  const data = await raisingCall(LIST_FAILED, apiGet('/post/author-posts', { query }))
  return pageOf(parsePostList(data), data, size)
}

/** Returns the posts that recommend an agent, or undefined if the service doesn't support this. */
export async function fetchAgentPosts(
  agentId: string,
  page: number,
  size = PAGE_SIZE,
): Promise<(ListPage<CommunityPost> & { readonly total: number }) | undefined> {
  const query = { model_id: agentId, page: page + 1, size }
  try {
    const data = asJsonObject(await raisingCall(LIST_FAILED, apiGet('/post/byAgent', { query })))
    // An answer without a list of items is treated like the 404 below.
    if (!Array.isArray(data?.items)) return undefined
    const total = readInt(data.total)
    // With a size of 10 and a total of 25, pages 0 and 1 have more (10 and 20 are below 25), but
    // page 2 doesn't (30). An empty page ends the list whatever the total says, which prevents
    // endless loading.
    return { items: parsePostList(data.items), hasMore: data.items.length > 0 && (page + 1) * size < total, total }
  } catch (error) {
    if (hasCode(error, 404)) return undefined
    throw error
  }
}

const GONE = '该帖子不存在或已被删除'

export async function fetchPost(postId: string): Promise<PostDetail> {
  // A blank id fails at once, with the same text as a deleted post.
  if (!postId.trim()) throw new ApiException(GONE)
  const query = { post_id: postId }
  const call = apiGet('/post/getPostInfo', { query, options: { receiveTimeout: 20_000 } })
  const post = parsePostDetail(await raisingCall(GONE, call))
  if (!post) throw new ApiException(GONE)
  return post
}

/** Toggles the user's like. */
export async function votePost(postId: string): Promise<void> {
  // a cached answer would mean that nothing has changed
  const options = { headers: { 'Cache-Control': 'no-cache, no-store' } }
  // Each call that takes effect flips the like, so sending it again after a lost answer would take
  // the like back.
  await raisingCall('点赞失败，请重试', apiGet('/post/votePost', { query: { post_id: postId }, options }))
}

/** Returns the poll with the new counts, or undefined if the answer doesn't contain it. */
export async function votePoll(postId: string, optionId: string): Promise<PostPoll | undefined> {
  const body = { post_id: postId, option_id: optionId }
  // On undefined, `pollVotes.vote` falls back to the poll it stored before.
  return parsePostPoll(asJsonObject(await raisingCall('投票失败', apiPost('/post/poll/vote', { body })))?.poll)
}

export async function setPostVisibility(postId: string, visibility: 'PUBLIC' | 'PRIVATE'): Promise<void> {
  const body = { post_id: postId, visibility }
  // `setSurely` gets a function instead of a running request, so it can send the request again.
  // The body names the wanted visibility, so a repetition has the same result.
  await setSurely(() => raisingCall('设置失败，请稍后再试', apiPost('/post/visibility', { body })))
}

export const deletePost = removeSurely((postId) =>
  raisingCall('删除失败', apiPost('/post/deletePost', { query: { post_id: postId } })),
)
