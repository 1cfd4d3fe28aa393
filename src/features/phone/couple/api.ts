import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { asJsonObject, readText } from '@/core/json'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { type RomanceRelation, readRomanceRelation } from '@/shared/microChat/records/romance'

/** The service only answers when the agent has written its reply. */
const ANSWERED = { receiveTimeout: 240_000 }

export interface CoupleQuestion {
  /** Empty if there is no question today. */
  readonly text: string
  readonly isAnswered: boolean
}

export async function fetchCoupleQuestion(agentId: string): Promise<CoupleQuestion> {
  const call = apiGet('/deziv/chat/romance/question', { query: { modelId: agentId } })
  const { question, answered } = await askObject('今日问答加载失败', call)
  return { text: readText(question), isAnswered: answered === true }
}

/** Returns the agent's messages from an answer, or an empty text if it says nothing. */
const readReply = (turn: unknown): string =>
  readMicroChatMessages(turn)
    .filter(({ isMine }) => !isMine)
    .map(({ content }) => content.trim())
    .filter(Boolean)
    .join('\n')

async function interact(path: string, refusal: string, body: Record<string, string>): Promise<string> {
  return readReply(await raisingCall(refusal, apiPost(path, { body, options: ANSWERED })))
}

export const sendCoupleAction = (agentId: string, action: string, requestId: string): Promise<string> =>
  interact('/deziv/chat/romance/interact', '互动失败，请稍后重试', { modelId: agentId, action, requestId })

export const sendCoupleAnswer = (agentId: string, answer: string, requestId: string): Promise<string> =>
  interact('/deziv/chat/romance/answer', '回答失败，请稍后重试', { modelId: agentId, answer, requestId })

/**
 * The agent decides. Returns undefined if the answer contains no relationship, which means that nothing has changed.
 */
export async function askToPart(agentId: string, requestId: string): Promise<RomanceRelation | undefined> {
  const input = { query: { model_id: agentId }, body: { requestId }, options: ANSWERED }
  const answer = await raisingCall('解除关系申请发送失败', apiPost('/deziv/chat/romance/end', input))
  const relation = asJsonObject(asJsonObject(answer)?.relation)
  return relation && readRomanceRelation(relation)
}
