import { ApiException, hasCode } from '@/core/api'
import { asJsonObject, parseWhole, textOf } from '@/core/json'
import { router } from '@/core/router'
import type { ConversationKind } from '../records/kinds'
import type { ConversationRef } from '../records/references'
import { fetchDelistedChats, fetchMessagesBefore } from './api'
import { unknownDelistedChat } from './delistedChat'

/** "notSupported" means that the service doesn't have such a list. */
export type HiddenConversations = readonly ConversationRef[] | 'notSupported' | 'failed'

/** Loads the user's conversations with agents that were taken down. Never rejects. */
export async function loadHiddenConversations(kind: ConversationKind): Promise<HiddenConversations> {
  try {
    return (await fetchDelistedChats(kind)).items.filter(({ canChat }) => !canChat)
  } catch (error) {
    if (hasCode(error, 404, 405)) return 'notSupported'
    console.debug('已下架会话加载失败（列表照旧显示）：', error)
    return 'failed'
  }
}

/** Finds the conversation with this agent. Returns undefined if there is none. */
export async function lookupConversation(
  kind: ConversationKind,
  agentId: string,
): Promise<ConversationRef | undefined | 'notSupported' | 'failed'> {
  const found = await loadHiddenConversations(kind)
  return typeof found === 'string' ? found : found.find((chat) => chat.agentId === agentId.trim())
}

/**
 * For a chat that is replaced by the page for old conversations in any case. If the conversation isn't found now, that
 * page looks for it again. Until then it shows the chat's name and picture.
 */
export async function findDelistedConversation(
  kind: ConversationKind,
  agentId: string,
  { name, avatarUrl }: Pick<ConversationRef, 'name' | 'avatarUrl'>,
): Promise<ConversationRef> {
  const found = await lookupConversation(kind, agentId)
  return typeof found === 'object' ? found : { ...unknownDelistedChat(agentId, kind), name, avatarUrl }
}

/** Whether there are old messages with the agent. */
export async function hasHiddenChatHistory(kind: ConversationKind, agentId: string): Promise<boolean> {
  try {
    const { isViewable, messages } = await fetchMessagesBefore(kind, agentId, 1)
    return isViewable && messages.length > 0
  } catch (error) {
    console.debug('探测已下架会话的聊天记录失败：', error)
    return false
  }
}

const GONE_CODES = [40331, 40431]

/**
 * Whether a chat couldn't be opened because its agent no longer exists. If the author has blocked the user, the service
 * sends the same codes.
 */
export function isAgentGoneError(error: unknown): boolean {
  if (!(error instanceof ApiException)) return false
  const code = parseWhole(textOf(asJsonObject(error.data)?.code)) ?? error.code
  return GONE_CODES.includes(code ?? 0) && !error.message.includes('拉黑')
}

/**
 * Finds the old conversation with an agent whose chat couldn't be opened. Returns undefined if there is nothing to
 * read. `failure` is the chat's error, if there was one.
 */
export async function probeDelistedConversation(
  agentId: string,
  failure?: unknown,
): Promise<ConversationRef | undefined> {
  if (!agentId.trim() || (failure !== undefined && !isAgentGoneError(failure))) return undefined
  const found = await lookupConversation('ORDINARY', agentId)
  if (found === 'notSupported') return undefined
  if (typeof found === 'object') return found
  return (await hasHiddenChatHistory('ORDINARY', agentId)) ? unknownDelistedChat(agentId, 'ORDINARY') : undefined
}

/** Opens the page that shows an old conversation. With `replace` it takes the place of the current page. */
export function openDelistedChat(chat: ConversationRef, { replace = false } = {}) {
  if (replace) router.replace('/delistedChat', chat)
  else void router.push('/delistedChat', chat)
}
