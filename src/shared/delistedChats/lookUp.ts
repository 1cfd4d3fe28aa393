import { ApiException, hasCode } from '@/core/api'
import { asJsonObject, parseWhole, textOf } from '@/core/json'
import { router } from '@/core/router'
import type { ConversationKind } from '../records/kinds'
import type { ConversationRef } from '../records/references'
import { fetchDelistedChats, fetchMessagesBefore } from './api'
import { unknownDelistedChat } from './delistedChat'

/** The service may not offer such a list at all: that is no failure. */
export type HiddenConversations = readonly ConversationRef[] | 'notSupported' | 'failed'

/** The user's conversations with agents that have been taken down. Never fails. */
export async function loadHiddenConversations(kind: ConversationKind): Promise<HiddenConversations> {
  try {
    return (await fetchDelistedChats(kind)).items.filter(({ canChat }) => !canChat)
  } catch (error) {
    if (hasCode(error, 404, 405)) return 'notSupported'
    console.debug('已下架会话加载失败（列表照旧显示）：', error)
    return 'failed'
  }
}

/** The one with this agent; undefined when there is none. */
export async function lookupConversation(
  kind: ConversationKind,
  agentId: string,
): Promise<ConversationRef | undefined | 'notSupported' | 'failed'> {
  const found = await loadHiddenConversations(kind)
  return typeof found === 'string' ? found : found.find((chat) => chat.agentId === agentId.trim())
}

/**
 * The same for a chat that gives way to it in any case. What can't be found is looked up again by its page, which goes
 * on with the name and picture that the chat has shown.
 */
export async function findDelistedConversation(
  kind: ConversationKind,
  agentId: string,
  { name, avatarUrl }: Pick<ConversationRef, 'name' | 'avatarUrl'>,
): Promise<ConversationRef> {
  const found = await lookupConversation(kind, agentId)
  return typeof found === 'object' ? found : { ...unknownDelistedChat(agentId, kind), name, avatarUrl }
}

/** Whether the user has ever talked with the agent there. */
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

/** Whether a chat failed to open because its agent is gone. An author who blocked the user is another matter. */
export function isAgentGoneError(error: unknown): boolean {
  if (!(error instanceof ApiException)) return false
  const code = parseWhole(textOf(asJsonObject(error.data)?.code)) ?? error.code
  return GONE_CODES.includes(code ?? 0) && !error.message.includes('拉黑')
}

/**
 * The old chat with an agent whose own chat could not be opened; undefined when there is none to be read. `failure` is
 * why it didn't open; without one the agent was simply not there.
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

/** Opens the page on which such a chat can be read; `replace` for a chat that gives way to it. */
export function openDelistedChat(chat: ConversationRef, { replace = false } = {}) {
  if (replace) router.replace('/delistedChat', chat)
  else void router.push('/delistedChat', chat)
}
