import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import type { ConversationKind } from '../records/kinds'
import type { ConversationRef } from '../records/references'
import { parseHiddenConversation } from './delistedChat'
import { type DelistedMessagePage, type MessageCursor, parseMessagePage, placeName } from './messages'

const PATHS: Readonly<Record<ConversationKind, string>> = {
  ORDINARY: '/message/hidden-conversations',
  DEZIV: '/deziv/chat/hidden-conversations',
}

async function fetchPage(
  kind: ConversationKind,
  failure: string,
  query: Record<string, number>,
  receiveTimeout: number,
): Promise<ListPage<ConversationRef>> {
  const data = asJsonObject(await raisingCall(failure, apiGet(PATHS[kind], { query, options: { receiveTimeout } })))
  return {
    items: readObjectList(data?.items, (item) => parseHiddenConversation(item, kind)).filter(
      ({ agentId }) => agentId !== '',
    ),
    hasMore: readBool(data?.hasMore ?? data?.has_more, 'trimmed'),
  }
}

/** Loads all chats with agents that were taken down, without the details that only lists need. */
export const fetchDelistedChats = (kind: ConversationKind) =>
  fetchPage(kind, '已下架会话加载失败', { page: 0, limit: 300, brief: 1 }, 15_000)

/** Loads one page of these chats with all details. */
export const fetchDelistedChatPage = (kind: ConversationKind, page: number) =>
  fetchPage(kind, '聊天记录列表加载失败', { page, page_size: 20 }, 120_000)

async function fetchMessages(
  kind: ConversationKind,
  query: Record<string, string | number | undefined>,
  failure: string,
  receiveTimeout: number,
): Promise<DelistedMessagePage> {
  const call = apiGet(`${PATHS[kind]}/messages`, { query, options: { receiveTimeout } })
  return parseMessagePage(await raisingCall(failure, call), kind)
}

/** Loads the newest messages, or those before the cursor. The oldest one comes first. */
export function fetchMessagesBefore(
  kind: ConversationKind,
  agentId: string,
  limit: number,
  { place, id }: MessageCursor = {},
): Promise<DelistedMessagePage> {
  const from = place === undefined ? { latest: 1 } : { [`before_${placeName(kind)}`]: place, before_id: id }
  return fetchMessages(kind, { model_id: agentId, ...from, limit }, '聊天记录加载失败', 20_000)
}

/** Loads the messages for an export, from the beginning or after the cursor. */
export const fetchMessagesAfter = (
  kind: ConversationKind,
  agentId: string,
  limit: number,
  { place, id }: MessageCursor,
): Promise<DelistedMessagePage> =>
  fetchMessages(
    kind,
    { model_id: agentId, [`after_${placeName(kind)}`]: place, after_id: id, limit },
    '聊天记录导出失败',
    120_000,
  )
