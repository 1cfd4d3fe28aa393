/*
 * Sends the requests for comments, replies, likes, pins and red packets and turns the answers into
 * the records of `./comment` and `./redPacket`. Each request goes through `raisingCall` or
 * `askObject` with the message to show if it fails. Lists are loaded by page, replies by offset,
 * and `locateComment` tells which page and offset lead to one comment. Nothing is cached here, so
 * callers keep the loaded records and their positions.
 */
import { ApiException, apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { asJsonObject, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { removeSurely, setSurely, UnclearAnswerError } from '@/shared/outbox'
import { type SharedMessage, sharedMessageToJson } from '@/shared/records/sharedMessage'
import {
  type CommentLocation,
  type CommentRecord,
  type CommentTarget,
  type CommentThread,
  findAddedComment,
  type ReplyTarget,
  readComment,
  readCommentLocation,
  readThread,
} from './comment'
import { type CommentRedPacket, readCommentRedPacket } from './redPacket'

/** Returns the active red packet in an agent's comments, if there is one. */
export async function fetchActiveRedPacket(agentId: string): Promise<CommentRedPacket | undefined> {
  const call = apiGet('/comment/red-packet/active', { query: { model_id: agentId } })
  const packet = asJsonObject(await raisingCall('红包加载失败', call))
  // An answer that isn't an object means that there is no active packet and gives undefined, not
  // an error.
  return packet && readCommentRedPacket(packet)
}

/**
 * Shared by `fetchComments` and `locateComment`. A page number from the latter only fits the list
 * if both use the same size.
 */
const COMMENTS_PER_PAGE = 10

const placeOf = ({ type, id }: CommentTarget) => {
  // Stops before a request is sent. The callers are async, so they see this as a rejected promise.
  if (!id.trim()) throw new ApiException('缺少评论目标 ID')
  return { targetType: type, targetId: id, page_size: COMMENTS_PER_PAGE }
}

/** `page` starts at 0. */
export async function fetchComments(target: CommentTarget, page: number): Promise<ListPage<CommentThread>> {
  // The service counts pages from 1, so page 0 here is sent as 1.
  const query = { page: page + 1, ...placeOf(target) }
  const data = await raisingCall('评论加载失败，请稍后重试', apiGet('/comment/getComment', { query }))
  const items = readObjectList(data, (entry) => readThread(entry, target.type))
  // A full page is taken as a sign of more: 10 items give true, 7 give false. With exactly 20
  // comments, the second page still gives true and only an empty third one ends the list.
  return { items, hasMore: items.length >= COMMENTS_PER_PAGE }
}

/** Returns replies to a comment, starting at `offset`. */
export async function fetchReplies(
  target: CommentTarget,
  rootId: string,
  offset: number,
  count: number,
): Promise<CommentRecord[]> {
  // `page` carries the reply offset here, not a page number: after 3 loaded replies, 3 is sent.
  const query = { parent_id: rootId, page: offset, page_size: count }
  const data = await raisingCall('回复加载失败，请稍后重试', apiGet('/comment/getSonComment', { query }))
  // Passing `rootId` marks the records as replies: it becomes their `parentId`, and they are never
  // read as pinned.
  return readObjectList(data, (reply) => readComment(reply, target.type, rootId))
}

/**
 * The returned `parentPage` starts at 1 while `fetchComments` counts from 0, so a location on page
 * 3 is loaded with `page` 2. Gives undefined if the service doesn't find the comment or names no
 * root comment.
 */
export async function locateComment(target: CommentTarget, commentId: string): Promise<CommentLocation | undefined> {
  const query = { ...placeOf(target), commentId }
  const call = apiGet('/comment/locate', { query })
  return readCommentLocation(await askObject('评论定位失败', call, '评论定位返回格式不正确'))
}

export interface CommentDraft {
  readonly content: string
  readonly imageUrl: string
  readonly replyTo: ReplyTarget | undefined
  readonly sharedMessages: readonly SharedMessage[]
  readonly shareBackgroundUrl: string
}

/** The service adds only one comment for each request id. */
export async function addComment(
  target: CommentTarget,
  draft: CommentDraft,
  requestId: string,
): Promise<CommentRecord> {
  const { content, imageUrl, replyTo, sharedMessages, shareBackgroundUrl } = draft
  const place = placeOf(target)
  const isPost = target.type === 'article'
  const shares = sharedMessages.length > 0
  // Shared messages win over a picture in `type`: both together give 2, a picture alone 1, plain
  // text 0. `notice_type` is 5 for a new comment on a post and 6 for a reply there, otherwise 1
  // and 2. A comment that isn't a reply has the parent "0", which `readComment` turns back into
  // undefined.
  const body = {
    content,
    content_url: imageUrl || null,
    type: shares ? 2 : imageUrl ? 1 : 0,
    target_id: place.targetId,
    target_type: place.targetType,
    parent_id: replyTo?.rootId ?? '0',
    reply_id: replyTo?.userId ?? '',
    reply_comment_id: replyTo?.replyCommentId ?? '',
    notice_type: (isPost ? 5 : 1) + (replyTo ? 1 : 0),
    ...(shares && {
      shared_messages: sharedMessages.map(sharedMessageToJson),
      share_background_url: shareBackgroundUrl.trim(),
    }),
    request_id: requestId,
  }
  const answer = await raisingCall('评论发布失败，请稍后再试', apiPost('/comment/addComment', { body }))
  const added = findAddedComment(answer)
  const comment = added && readComment({ ...added, user_name: added.user_name ?? '我' }, target.type, replyTo?.rootId)
  // the service has accepted the comment, but its answer doesn't contain it
  if (!comment?.id) throw new UnclearAnswerError('评论已提交，刷新后就能看到')
  // Fills gaps in the answer from the draft, so that the new comment can be shown in full without
  // loading it again. `own` and `canDelete` are set whatever the answer says, because the user has
  // just written it.
  return {
    ...comment,
    content: comment.content.trim() ? comment.content : content,
    imageUrl: comment.imageUrl ?? (imageUrl || undefined),
    replyUserName: replyTo?.replyCommentId ? replyTo.userName : undefined,
    sharedMessages: comment.sharedMessages.length > 0 ? comment.sharedMessages : sharedMessages,
    shareBackgroundUrl: comment.shareBackgroundUrl || shareBackgroundUrl,
    own: true,
    canDelete: true,
  }
}

export const deleteComment = removeSurely((commentId) =>
  raisingCall('删除失败，请稍后重试', apiPost('/comment/deleteComment', { query: { comment_id: commentId } })),
)

export async function pinComment(commentId: string, isPinned: boolean): Promise<void> {
  const path = isPinned ? '/comment/pinComment' : '/comment/unpinComment'
  // The path names the wanted state instead of toggling it, so sending the request twice has the
  // same result as once.
  await setSurely(() => raisingCall('置顶失败，请稍后重试', apiPost(path, { query: { comment_id: commentId } })))
}

/** Adds the user's like, or removes it if there is one. */
export async function voteComment(target: CommentTarget, commentId: string): Promise<void> {
  // Unlike pinning, this toggles: a second call would undo the first, so it must not simply be
  // repeated.
  const query = { comment_id: commentId, target_id: target.id, type: target.type === 'article' ? 5 : 4 }
  await raisingCall('点赞失败', apiPost('/post/voteComment', { query }))
}
