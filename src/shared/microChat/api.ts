import { apiGet, apiPost, apiPut, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, readOptionalInt, readRawText } from '@/core/json'
import { type MicroChatFriend, type MicroChatGroup, readFriends, readGroups } from './records/contacts'
import { findRecord } from './records/findRecord'
import { readFlag } from './records/friendship'
import type { MicroChatMessage } from './records/message'
import { findMessageList, readMicroChatMessages } from './records/messageList'
import { type RomanceRelation, readRomanceRelation } from './records/romance'
import { type ChatSpark, readChatSpark } from './records/spark'

/** The service answers when all replies are written. */
const ANSWER_MS = 240_000
const LOOK = { answerWithin: 10_000 }

export interface Exchange {
  readonly signal: AbortSignal
  /** Called when the service has received the whole request. */
  onDelivered(): void
}

export const followExchange = ({ signal, onDelivered }: Exchange) => ({
  signal,
  options: { receiveTimeout: ANSWER_MS },
  onSendProgress: (sent: number, total: number) => void (sent >= total && onDelivered()),
})

type Lines = readonly JsonObject[]

const listenForNewest = (onNewest: ((lines: Lines) => void) | undefined) =>
  onNewest && ((data: unknown) => onNewest(findMessageList(data)))

/** Loads all messages, for a `createMessageReader`. In a long conversation `onNewest` gets the newest ones before. */
export const fetchChatMessages = async (agentId: string, onNewest?: (lines: Lines) => void): Promise<JsonObject[]> => {
  const input = { query: { model_id: agentId }, options: LOOK, onListEnd: listenForNewest(onNewest) }
  return findMessageList(await raisingCall('聊天记录加载失败', apiGet('/deziv/chat/messages', input)))
}

/** `message` is a text, a sticker or a picture. Returns the whole turn. */
export async function sendChatMessage(agentId: string, requestId: string, message: JsonObject, line: Exchange) {
  const call = apiPost('/deziv/chat/send', {
    body: { modelId: agentId, ...message, requestId },
    ...followExchange(line),
  })
  const refusal = `${message.messageType === 'IMAGE' ? '图片' : '消息'}发送失败，请稍后重试`
  return readMicroChatMessages(await raisingCall(refusal, call))
}

/** Returns an empty list until the last reply is written. */
export const fetchChatTurn = async (agentId: string, requestId: string): Promise<MicroChatMessage[]> => {
  const call = apiGet('/deziv/chat/turn', { query: { modelId: agentId, requestId }, options: LOOK })
  return readMicroChatMessages(await raisingCall('查询发送状态失败', call))
}

const groupPath = (id: string) => `/deziv/group/${encodePathSegment(id)}`

export const fetchGroupMessages = async (id: string, onNewest?: (lines: Lines) => void): Promise<JsonObject[]> => {
  const call = apiGet(`${groupPath(id)}/messages`, { options: LOOK, onListEnd: listenForNewest(onNewest) })
  return findMessageList(await raisingCall('群聊记录加载失败', call))
}

export async function sendGroupMessage(id: string, requestId: string, content: string, line: Exchange) {
  const call = apiPost(`${groupPath(id)}/send`, { body: { content, requestId }, ...followExchange(line) })
  return readMicroChatMessages(await raisingCall('AI 服务暂时不可用，请重试', call))
}

export interface StoredDraft {
  readonly content: string
  readonly clientRevision: number
}

export interface DraftPlace {
  /** "AGENT_CREATE" is for the form of a new agent. */
  readonly draftType: 'CHAT' | 'GROUP' | 'AGENT_CREATE'
  readonly targetId: string
}

export async function fetchDraft({ draftType, targetId }: DraftPlace): Promise<StoredDraft> {
  const query = { draft_type: draftType, target_id: targetId }
  const call = apiGet('/deziv/drafts/item', { query, options: { answerWithin: 4000 } })
  const answer = asJsonObject(await raisingCall('草稿加载失败', call))
  const draft = asJsonObject(answer?.data) ?? answer ?? {}
  return {
    content: readRawText(draft.content),
    clientRevision: readOptionalInt(draft.clientRevision ?? draft.client_revision) ?? 0,
  }
}

export interface UnsentDraft extends DraftPlace, StoredDraft {
  readonly displayName: string | null
  readonly avatarUrl: string | null
}

const newestDraft = stateHolder<UnsentDraft | undefined>(undefined)

/** The draft that this tab has saved last. Lists use it, because they may have loaded before. */
export const savedDraft: Watchable<UnsentDraft | undefined> = newestDraft

export const putDraft = async (draft: UnsentDraft): Promise<void> => {
  await raisingCall('草稿保存失败', apiPut('/deziv/drafts', { body: { ...draft } }))
  newestDraft.set(draft)
}

export async function fetchRomanceRelation(agentId: string): Promise<RomanceRelation> {
  const call = apiGet('/deziv/chat/romance', { query: { model_id: agentId } })
  return readRomanceRelation(await askObject('情侣关系加载失败', call, '情侣关系数据无效'))
}

/** Also returns its latest events, as messages for the chat. */
export async function fetchChatSpark(
  agentId: string,
): Promise<{ readonly spark: ChatSpark; readonly events: MicroChatMessage[] }> {
  const answer = await raisingCall('聊天火花加载失败', apiGet('/deziv/chat/spark', { query: { model_id: agentId } }))
  const fields = asJsonObject(answer) ?? {}
  const events = readMicroChatMessages(fields.recentEvents ?? fields.recent_events)
  return { spark: readChatSpark(fields), events: events.filter(({ messageType }) => messageType === 'SPARK_EVENT') }
}

/** Whether the agent isn't a friend of the user. */
export async function fetchIsStranger(agentId: string): Promise<boolean> {
  const call = apiGet('/phone/getQQInfo', { query: { model_id: agentId }, options: LOOK })
  return readFlag(findRecord(await raisingCall('智能体资料加载失败', call)), ['has_add', 'hasAdd']) === false
}

/** All agents in the user's list of friends. Those who can't get messages yet are marked. */
export const fetchFriends = async (): Promise<MicroChatFriend[]> =>
  readFriends(await raisingCall('获取联系人列表失败', apiGet('/user/getQQList')))

export const fetchGroups = async (): Promise<MicroChatGroup[]> =>
  readGroups(await raisingCall('获取联系人列表失败', apiGet('/deziv/group/contact-list')))
