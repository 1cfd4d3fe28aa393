import {
  type ApiEnvelope,
  apiGet,
  apiPost,
  apiStream,
  envelopeCall,
  loggingCall,
  type RequestOptions,
  raiseApiError,
  raisingCall,
} from '@/core/api'
import { asJsonObject, type JsonObject, readObjectList, readText, textOf } from '@/core/json'
import { type AgentCommand, parseAgentCommands } from '@/shared/commands'
import { isDelistedCode } from '@/shared/delistedChats'
import { type GiftEvent, readGiftEvent } from '@/shared/gifts'
import { setSurely, UnclearAnswerError } from '@/shared/outbox'
import { type AffinityInfo, parseAffinity } from './records/affinity'
import { type ContextUsage, parseContextUsage } from './records/contextUsage'
import { type CommandResult, parseCommandResult } from './records/message'
import { ENERGY_SHORT, InsufficientEnergyError, mentionsModelUnavailable } from './replyFailures'
import { type ChatStreamEvent, readReplyEvents } from './replyStream'

export const HISTORY_PAGE = 80
export const GIFT_PAGE = 40

/** The oldest item that is already loaded. The next page ends before it. */
export interface PageAnchor {
  readonly order: number
  readonly id: string
}

const anchorQuery = (anchor: PageAnchor | undefined) => ({
  before_order: anchor?.order,
  before_id: anchor?.id || undefined,
})

/** The order of the messages isn't defined, so `parseHistory` and `mergeTimeline` sort them. */
export async function fetchMessageList(agentId: string, before?: PageAnchor): Promise<JsonObject[]> {
  const query = { model_id: agentId, ...anchorQuery(before), limit: HISTORY_PAGE }
  const envelope = await envelopeCall(apiPost('/message/getMessageList', { query }))
  if (!envelope.success || !Array.isArray(envelope.data)) raiseApiError(envelope, '聊天记录加载失败')
  return readObjectList(envelope.data, (item) => item)
}

export async function fetchGiftHistory(agentId: string, before?: PageAnchor, limit = GIFT_PAGE): Promise<GiftEvent[]> {
  const query = { model_id: agentId, limit, ...anchorQuery(before) }
  const data = await raisingCall('赠礼记录加载失败', apiGet('/ai/gifts/history', { query }))
  return readObjectList(data, readGiftEvent)
}

/** Returns null if the agent has no affinity, and undefined if the service refuses to tell. */
export async function fetchAffinity(agentId: string): Promise<AffinityInfo | null | undefined> {
  const { success, data } = await envelopeCall(apiGet('/ai/affinity', { query: { model_id: agentId } }))
  return success ? (parseAffinity(data) ?? null) : undefined
}

/** Tells whether the service is still writing a reply in this chat (`pending`), and to which message (`content`). */
export async function fetchPendingReply(agentId: string): Promise<JsonObject | undefined> {
  return asJsonObject(await loggingCall(apiGet('/ai/Chat/pending', { query: { model_id: agentId } })))
}

/** Adds the agent to the user's visit history. */
export const recordVisit = (agentId: string): Promise<unknown> =>
  loggingCall(apiPost('/model/insertHistory', { body: { model_id: agentId, type: 0 } }))

interface EstimateRequest {
  readonly agentId: string
  readonly modelNumber: number
  readonly thinking: boolean
  /** Undefined without long memory. */
  readonly memoryRounds: number | undefined
}

/** Estimates the length of the context that the next reply needs, and what it will cost. */
export async function fetchContextEstimate(wanted: EstimateRequest): Promise<ContextUsage> {
  const { agentId, modelNumber, thinking, memoryRounds } = wanted
  const query = {
    model_id: agentId,
    type: modelNumber > 0 ? modelNumber : undefined,
    long_memory: memoryRounds === undefined ? undefined : true,
    memory_rounds: memoryRounds,
    thinking_enabled: thinking || undefined,
  }
  const answer = await envelopeCall(apiGet('/newChat/context-estimate', { query }))
  const object = answer.success ? asJsonObject(answer.data) : undefined
  if (!object) raiseApiError(answer, '上下文长度暂时算不出来')
  return parseContextUsage(object)
}

const REPLY_WAIT = 240_000
const LONG_REPLY_WAIT = 420_000

/** Without `content`, the agent continues by itself. */
export interface ReplyRequest {
  readonly agentId: string
  readonly content?: string
  readonly modelNumber: number
  readonly thinking: boolean
  readonly longReply: boolean
  /** A repeat has the same id, so that the reply is only written and paid once. */
  readonly requestId: string
  readonly memoryRounds: number | undefined
}

export const buildChatBody = (request: ReplyRequest): JsonObject => ({
  model_id: request.agentId,
  ...(request.content !== undefined && { content: request.content }),
  type: request.modelNumber,
  thinking_enabled: request.thinking,
  long_reply: request.longReply,
  client_request_id: request.requestId,
  ...(request.memoryRounds !== undefined && { long_memory: true, memory_rounds: request.memoryRounds }),
})

/** For a streamed reply, this limits the time between two parts, not the total time. */
const replyOptions = ({ longReply }: ReplyRequest): RequestOptions => ({
  receiveTimeout: longReply ? LONG_REPLY_WAIT : REPLY_WAIT,
})

const replyPath = ({ content }: ReplyRequest) => (content === undefined ? '/ai/Go' : '/ai/Chat')

/** Returns the events of a reply while it is being written. The request is sent when the first one is read. */
export async function* openReplyStream(
  request: ReplyRequest,
  signal: AbortSignal,
): AsyncGenerator<ChatStreamEvent, void> {
  const body = buildChatBody(request)
  yield* readReplyEvents(
    await apiStream(`${replyPath(request)}/stream`, { body, options: replyOptions(request), signal }),
  )
}

/** Requests a reply that isn't streamed. */
export async function requestReply(request: ReplyRequest, signal: AbortSignal): Promise<unknown> {
  const body = buildChatBody(request)
  const answer = await envelopeCall(apiPost(replyPath(request), { body, options: replyOptions(request), signal }))
  const { success, data } = answer
  if (!success) raiseReplyRefusal(answer, '发送失败，请稍后再试')
  if (data === undefined) throw new UnclearAnswerError('回复生成失败，请重试')
  return data
}

/** Throws the error for a refusal. The chat reacts to each kind in a different way. */
function raiseReplyRefusal(answer: ApiEnvelope, fallback: string): never {
  const { code, message } = answer
  if (isDelistedCode(code)) raiseApiError(answer, '这个智能体已下架，只能查看聊天记录')
  if (mentionsModelUnavailable(message)) raiseApiError(answer, '当前模型暂不可用，请选择其他模型')
  if (code === ENERGY_SHORT || !message.trim() || message.includes('能量')) throw new InsufficientEnergyError()
  raiseApiError(answer, fallback)
}

/** Other wordings of the newest reply. */
export async function fetchRetellCandidates(agentId: string, longReply: boolean, requestId: string): Promise<string[]> {
  const query = { model_id: agentId, long_reply: longReply, request_id: requestId }
  const options = { receiveTimeout: longReply ? LONG_REPLY_WAIT : REPLY_WAIT }
  const answer = await envelopeCall(apiGet('/ai/getResetSay', { query, options }))
  if (!answer.success) raiseReplyRefusal(answer, '生成失败，请重试')
  if (!Array.isArray(answer.data)) throw new UnclearAnswerError('生成失败，请重试')
  return answer.data.map(textOf)
}

export const fetchCommands = async (agentId: string): Promise<AgentCommand[]> =>
  parseAgentCommands(await raisingCall('指令列表加载失败', apiGet('/agent/commands', { query: { model_id: agentId } })))

/** The results of the user's last commands. */
export async function fetchCommandHistory(agentId: string): Promise<CommandResult[]> {
  const query = { model_id: agentId, limit: 20 }
  return readObjectList(await loggingCall(apiGet('/agent/commands/history', { query })), parseCommandResult)
}

export async function executeCommand(agentId: string, commandId: string, requestId: string): Promise<CommandResult> {
  const body = { model_id: agentId, command_id: commandId, conversation_id: agentId, request_id: requestId }
  const call = apiPost('/agent/commands/execute', { body, options: { receiveTimeout: REPLY_WAIT } })
  const result = asJsonObject(await raisingCall('指令执行失败', call))
  if (!result) throw new UnclearAnswerError('指令执行失败')
  return parseCommandResult(result)
}

/** A few things that the user could say next. */
export async function fetchInspirations(agentId: string, requestId: string): Promise<string[]> {
  const answer = await envelopeCall(apiPost('/ai/inspiration', { body: { modelId: agentId, requestId } }))
  if (!answer.success) raiseReplyRefusal(answer, '生成失败，请重试')
  if (!Array.isArray(answer.data)) throw new UnclearAnswerError('生成失败，请重试')
  return answer.data.map(textOf)
}

/** Turns a reply into speech and returns the URL of the sound. */
export async function requestSpeech(
  agentId: string,
  messageId: string,
  text: string,
  requestId: string,
): Promise<string> {
  const body = { model_id: agentId, text, comment_id: messageId, request_id: requestId }
  const data = await raisingCall(
    '语音生成失败，请稍后重试',
    apiPost('/ai/TTS', { body, options: { receiveTimeout: REPLY_WAIT } }),
  )
  const address = readText(asJsonObject(data)?.audio_url)
  if (!address) throw new UnclearAnswerError('合成失败')
  return address
}

/** Deletes the whole conversation. */
export const deleteMessagesByUser = (agentId: string): Promise<unknown> =>
  raisingCall('请稍后再试', apiGet('/model/deleteMessageByUser', { query: { model_id: agentId } }))

/** The messages stay, but the agent no longer knows them. */
export const resetMessagesByUser = (agentId: string): Promise<unknown> =>
  raisingCall('请稍后再试', apiGet('/model/resetMessageByUser', { query: { model_id: agentId } }))

/** Replaces the text of a message. Returns false if the service refuses. */
export async function editMessage(messageId: string, content: string): Promise<boolean> {
  const body = { content, id: messageId }
  const answer = await setSurely(() => envelopeCall(apiPost('/message/editMessage', { body })))
  if (!answer.success) console.debug(`业务错误: ${answer.message}`)
  return answer.success
}

/** Deletes all messages after this one. */
export const rewindChat = (agentId: string, messageId: string): Promise<unknown> =>
  raisingCall('回溯失败', apiPost('/newChat/HuiSu', { body: { model_id: agentId, message_id: messageId } }))
