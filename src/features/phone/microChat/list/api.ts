/*
 * Sends the requests of the messenger's list: loading its rows and drafts, and pinning, hiding or
 * clearing conversations. Answers pass through the readers of `conversationEntry`, so callers get
 * uniform rows instead of the service's records. Each request carries its own message for a
 * failure. Agents and groups have different endpoints, so functions that take an entry choose by
 * `isGroup`.
 */
import { apiDelete, apiGet, apiPost, apiPut, encodePathSegment, raisingCall } from '@/core/api'
import { type ConversationEntry, type EntryDraft, readChats, readDrafts, readGroups } from './conversationEntry'

const LIST = { answerWithin: 12_000 }
/** Shorter, because no other action on the list's rows is possible meanwhile. */
const ROW = { answerWithin: 8000 }

export const fetchChats = async (): Promise<ConversationEntry[]> =>
  readChats(await raisingCall('获取聊天列表失败', apiGet('/phone/getQQConnectList', { options: LIST })))

export const fetchGroupChats = async (): Promise<ConversationEntry[]> =>
  readGroups(await raisingCall('获取聊天列表失败', apiGet('/deziv/group/list', { options: LIST })))

/**
 * Drafts get a third of the time that the lists get: 4000 instead of 12,000.
 */
export const fetchDrafts = async (): Promise<EntryDraft[]> =>
  readDrafts(await raisingCall('草稿列表加载失败', apiGet('/deziv/drafts', { options: { answerWithin: 4000 } })))

/**
 * `pinned` is the wanted state, not the current one.
 */
export const pinChat = (modelId: string, pinned: boolean) =>
  raisingCall(
    pinned ? '会话置顶失败' : '取消置顶失败',
    apiPut('/deziv/chat/pin', { body: { modelId, pinned }, options: ROW }),
  )

/**
 * Encoding keeps an id with a slash from changing the path.
 */
const groupPath = (id: string) => `/deziv/group/${encodePathSegment(id)}`

/** Hides a conversation in the list until there is a new message. */
export const hideConversation = ({ isGroup, targetId }: ConversationEntry) =>
  raisingCall(
    '从消息列表删除失败',
    isGroup
      ? apiPost(`${groupPath(targetId)}/hide`, { options: ROW })
      : apiPost('/deziv/chat/hide', { body: { model_id: targetId }, options: ROW }),
  )

/** Deletes all messages. */
export const clearConversation = ({ isGroup, targetId }: ConversationEntry) =>
  isGroup
    ? raisingCall('删除群聊记录失败', apiDelete(`${groupPath(targetId)}/messages`))
    : raisingCall('删除聊天记录失败', apiDelete('/deziv/chat/messages', { query: { model_id: targetId } }))

/**
 * Takes the ids of agents; groups are hidden singly with `hideConversation`.
 */
export const hideChats = (modelIds: readonly string[]) =>
  raisingCall('批量移出会话失败', apiPost('/deziv/chat/batch/hide', { body: { modelIds } }))

export const clearChats = (modelIds: readonly string[]) =>
  raisingCall('批量删除聊天记录失败', apiPost('/deziv/chat/batch/clear', { body: { modelIds } }))
