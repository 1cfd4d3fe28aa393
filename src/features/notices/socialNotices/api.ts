/*
 * Asks the service for comment and like notices and tells it when a comment notice was read. The
 * two fetch functions serve as `load` of the paged holders.
 */
import { apiGet, apiPost, askList, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type CommentNotice, readNoticePage } from './commentNotice'
import { type LikeNotice, readLikeNotice } from './likeNotice'

/** Pages count from 0. */
export async function fetchCommentNotices(page: number): Promise<ListPage<CommentNotice>> {
  const query = { page, page_size: 10 }
  const data = await raisingCall('评论通知加载失败', apiGet('/user/getCommentNoticePage', { query }))
  // The reader counts pages from 1: for the second page of 25 notices, 2 * 10 < 25 means more.
  return readNoticePage(data, page + 1)
}

export async function sendCommentNoticeRead(id: string): Promise<void> {
  await raisingCall('标记已读失败', apiPost('/user/readCommentNotice', { query: { id } }))
}

const LIKES_PER_PAGE = 20

/** Despite its name, this request's `page` is the number of notices to skip. */
export async function fetchLikeNotices(page: number): Promise<ListPage<LikeNotice>> {
  const call = apiGet('/notice/getLikeNotice', { query: { page: page * LIKES_PER_PAGE } })
  const data = await askList('点赞消息加载失败', call)
  // Counts the entries as received, so the end doesn't depend on how many were readable.
  return { items: readObjectList(data, readLikeNotice), hasMore: data.length >= LIKES_PER_PAGE }
}
