/*
 * Sends the requests for the conversation list, for searching and exporting chats, and for the
 * targets of shared records. Each function passes its call through raisingCall with a text for
 * failures; those that return data then parse the answer or read it as a list of maps. Nothing is
 * kept between calls, so paging and refreshing are up to the caller.
 */
import { apiGet, apiPost, apiPut, encodePathSegment, raisingCall } from '@/core/api'
import { readMapList } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { setSurely } from '@/shared/outbox'
import { type HistoryEntry, parseHistoryPage } from './history/historyEntry'
import { type ConversationItem, parseConversationPage, parseSystemItem } from './list/conversation'

export const CONVERSATIONS_PER_PAGE = 20

export async function fetchConversationPage(page: number): Promise<ListPage<ConversationItem>> {
  // Sending and receiving have separate limits of 12 seconds, so 10 seconds for each would pass
  // both. The signal counts from its creation and ends the whole call after 15.
  const call = apiPost('/message/getChatListPage', {
    query: { page, page_size: CONVERSATIONS_PER_PAGE },
    options: { sendTimeout: 12_000, receiveTimeout: 12_000 },
    signal: AbortSignal.timeout(15_000),
  })
  return parseConversationPage(asJsonObject(await raisingCall('消息列表加载失败', call)))
}

export async function fetchSystemItem(): Promise<ConversationItem | undefined> {
  // Gives up after 4 seconds, well before the 15 allowed for a page of conversations.
  const call = apiGet('/message/getSystemMessageList', { signal: AbortSignal.timeout(4000) })
  return parseSystemItem(asJsonObject(await raisingCall('系统消息加载失败', call)))
}

export async function setConversationPinned(agentId: string, pinned: boolean): Promise<void> {
  // Sends the wanted state rather than a toggle, so sending it again asks for the same result.
  const query = { model_id: agentId, pinned }
  const fallback = pinned ? '置顶失败' : '取消置顶失败'
  await setSurely(() => raisingCall(fallback, apiPut('/message/conversation-pin', { query })))
}

/** Also works for agents that were taken down. */
export async function deleteConversation(agentId: string): Promise<void> {
  // Not wrapped in setSurely, unlike pinning: a failure of this one call goes to the caller.
  await raisingCall('删除失败', apiPost('/model/deleteConversation', { query: { model_id: agentId, type: 0 } }))
}

/** All messages ever exchanged with an agent, oldest first. There may be years of them. */
export const fetchAgentChatExport = async (agentId: string): Promise<JsonObject[]> =>
  readMapList(
    await raisingCall(
      '导出失败',
      apiGet('/message/export', { query: { model_id: agentId }, options: { receiveTimeout: 120_000 } }),
    ),
  )

export const searchAgentChat = async (agentId: string, keyword: string): Promise<JsonObject[]> =>
  readMapList(await raisingCall('搜索失败', apiGet('/message/search', { query: { model_id: agentId, keyword } })))

export const fetchAgentChatContext = async (agentId: string, messageId: string): Promise<JsonObject[]> =>
  readMapList(
    await raisingCall(
      '上下文加载失败',
      apiGet('/message/search/context', { query: { model_id: agentId, message_id: messageId } }),
    ),
  )

/**
 * The /deziv/ paths take `modelId` and `messageId`, whereas the /message/ paths take `model_id`
 * and `message_id`. Queries can't be copied between the two pairs unchanged.
 */
export const searchMicroChat = async (agentId: string, keyword: string): Promise<JsonObject[]> =>
  readMapList(await raisingCall('搜索失败', apiGet('/deziv/chat/search', { query: { modelId: agentId, keyword } })))

export const fetchMicroChatContext = async (agentId: string, messageId: string): Promise<JsonObject[]> =>
  readMapList(
    await raisingCall(
      '上下文加载失败',
      apiGet('/deziv/chat/search/context', { query: { modelId: agentId, messageId } }),
    ),
  )

/** Loads the story, the friend in the messenger or the agent that a shared record belongs to. */
export async function fetchRecordTarget(kind: 'story' | 'microChat' | 'agent', id: string): Promise<JsonObject> {
  // Serves the messenger and agent requests; a story's id goes into the path instead, encoded as
  // one segment.
  const query = { model_id: id }
  const call =
    kind === 'story'
      ? apiGet(`/story/${encodePathSegment(id)}`)
      : apiGet(kind === 'microChat' ? '/phone/getQQInfo' : '/model/getModelInfo', { query })
  // An answer that isn't an object becomes {}, so the caller gets an empty object and has to check
  // for the fields it needs.
  const data = asJsonObject(await raisingCall('', call)) ?? {}
  // Unwraps one level if there is one: { data: { id: 1 } } and { result: { id: 1 } } both give {
  // id: 1 }, and a bare { id: 1 } is returned as it is. `data` wins if both are objects.
  return asJsonObject(data.data) ?? asJsonObject(data.result) ?? data
}

/** The agents that the user has ever talked to. */
export const fetchHistoryPage = async (page: number): Promise<ListPage<HistoryEntry>> =>
  parseHistoryPage(await raisingCall('历史记录加载失败', apiGet('/model/getHistoryList', { query: { page } })))
