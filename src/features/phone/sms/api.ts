import { apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import {
  readSmsConversation,
  readSmsExchange,
  readSmsMessage,
  type SmsConversation,
  type SmsExchange,
  type SmsMessage,
} from './records'

const ROOT = '/sim-phone/sms'
export const SEND_FAILED = '短信发送失败'

/** The service only answers when the agent has written its reply. */
export const LONGEST_ANSWER = 240_000

export const fetchSmsConversations = async (): Promise<SmsConversation[]> =>
  readObjectList(await raisingCall('短信列表加载失败', apiGet(`${ROOT}/conversations`)), readSmsConversation)

export async function fetchSmsMessages(conversationId: string): Promise<SmsMessage[]> {
  const call = apiGet(`${ROOT}/conversations/${encodePathSegment(conversationId)}/messages`)
  return readObjectList(await raisingCall('短信记录加载失败', call), readSmsMessage)
}

export async function sendSms(
  phoneNumber: string,
  content: string,
  requestId: string,
  signal: AbortSignal,
): Promise<SmsExchange> {
  const body = { phoneNumber, content, requestId }
  const call = apiPost(`${ROOT}/send`, { body, signal, options: { receiveTimeout: LONGEST_ANSWER } })
  return readSmsExchange(await raisingCall(SEND_FAILED, call))
}
