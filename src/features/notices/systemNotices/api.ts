/*
 * Holds the requests for system notices, unread lists, read marks and home banners. Notices and
 * banners are parsed here, whereas the unread lists are returned as they arrive and noticeCounts
 * reads them. Calls through raisingCall reject on failure, so callers have to handle that.
 */
import { apiGet, apiPost, envelopeCall, type GetInput, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type HomeBanner, parseHomeBanner } from './homeBanner'
import { parseSystemNotice, type SystemNotice } from './systemNotice'

/** Pages count from 0. */
export async function fetchSystemNotices(page: number): Promise<ListPage<SystemNotice>> {
  const call = apiGet('/notice/getSystemNoticePage', { query: { page, page_size: 15 } })
  const data = asJsonObject(await raisingCall('系统消息加载失败', call))
  // A missing `list` is passed on as undefined. The flag for further pages is accepted in either
  // spelling, and `hasMore` wins if both are present.
  return {
    items: readObjectList(data?.list, parseSystemNotice),
    hasMore: readBool(data?.hasMore ?? data?.has_more, 'strict'),
  }
}

export const sendNoticeRead = (id: string) =>
  raisingCall('消息已读状态更新失败', apiPost('/notice/readOne', { query: { id } }))

const fetchUnread = (path: string, input?: GetInput) => raisingCall('消息未读数加载失败', apiGet(path, input))

/** The lists that `noticeCounts` counts. */
export const fetchUnreadLists = {
  chats: () => fetchUnread('/message/getChatUnreadList', { options: { receiveTimeout: 12_000 } }),
  system: () => fetchUnread('/message/getSystemMessageList'),
  comments: () => fetchUnread('/user/getCommentNotice'),
  // Asks for page 0 only, so the like counts in noticeCounts cover no more than that page.
  likes: () => fetchUnread('/notice/getLikeNotice', { query: { page: 0 } }),
  follows: () => fetchUnread('/notice/getFollowNotice'),
}

export const sendSystemRead = () => raisingCall('', apiPost('/notice/readAll'))

export const sendCommentsRead = () => raisingCall('', apiPost('/user/readAllCommentNotice'))

/**
 * The agent's id travels in the body as `model_id`, the same field by which noticeCounts reads the
 * unread chats.
 */
export const sendChatRead = (agentId: string) =>
  raisingCall('', apiPost('/message/markChatRead', { body: { model_id: agentId } }))

/** Returns an empty list if the service refuses. */
export async function fetchHomeBanners(): Promise<HomeBanner[]> {
  // Unlike raisingCall, this gives an answer with a `success` flag, so a refusal can become an
  // empty list.
  const answer = await envelopeCall(apiGet('/model/banners'))
  return readObjectList(answer.success ? answer.data : [], parseHomeBanner)
}
