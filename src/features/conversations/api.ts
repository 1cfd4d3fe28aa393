/*
 * Wraps the service's conversation requests for the conversation list. Each function builds its
 * call first and passes it to raisingCall with the text for a failure; the two that read also turn
 * the JSON answer into items through the parsers of ./conversation.
 */
import { apiGet, apiPost, apiPut, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type ConversationItem, parseConversationPage, parseSystemItem } from './conversation'

export async function fetchConversationPage(page: number): Promise<ListPage<ConversationItem>> {
  // The signal ends the request after 15 seconds at the latest, 3 seconds beyond the 12 given to
  // sending or receiving.
  const call = apiPost('/message/getChatListPage', {
    query: { page, page_size: 20 },
    options: { sendTimeout: 12_000, receiveTimeout: 12_000 },
    signal: AbortSignal.timeout(15_000),
  })
  return parseConversationPage(asJsonObject(await raisingCall('消息列表加载失败', call)))
}

export async function fetchSystemItem(): Promise<ConversationItem | undefined> {
  const call = apiGet('/message/getSystemMessageList', { signal: AbortSignal.timeout(4000) })
  return parseSystemItem(asJsonObject(await raisingCall('系统消息加载失败', call)))
}

export async function setConversationPinned(modelId: string, pinned: boolean): Promise<void> {
  // Sends the wanted state rather than a toggle, so a repeated request asks for the same thing.
  const call = apiPut('/message/conversation-pin', { query: { model_id: modelId, pinned } })
  await raisingCall(pinned ? '置顶失败' : '取消置顶失败', call)
}

/** Also for conversations with agents that were taken down. */
export async function deleteConversation(modelId: string): Promise<void> {
  await raisingCall('删除失败', apiPost('/model/deleteConversation', { query: { model_id: modelId, type: 0 } }))
}
