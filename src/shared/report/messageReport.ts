import { ApiException } from '@/core/api'
import { isEndpointMissing } from '@/core/refusals'
import { showToast } from '@/ui/feedback'
import { sendContentReport, sendPhoneAgentReport } from './api'
import { showReportSheet } from './ReportSheet'
import type { ReportReason } from './report'

/** The beginnings of local ids, which the service doesn't know. */
const LOCAL_ID = /^(ai_|user_|typing|local|temp|pending|tmp)/

/** Whether the service knows the message, so that it can be reported. */
export function isServerMessageId(id: string): boolean {
  const trimmed = id.trim()
  return trimmed !== '' && trimmed !== 'null' && !LOCAL_ID.test(trimmed)
}

export interface ReportedMessage {
  readonly messageId: string
  readonly agentId: string
  readonly agentName: string
  /** The kind of conversation that contains the message. */
  readonly scene: 'ORDINARY' | 'SIM_SINGLE' | 'SIM_GROUP' | 'STORY'
}

export async function sendMessageReport(
  { messageId, agentId, scene }: ReportedMessage,
  reasonCode: ReportReason,
  description: string | undefined,
): Promise<unknown> {
  try {
    const place = { scene, agent_id: agentId, agentId }
    return await sendContentReport('message', messageId, { reasonCode, description }, place)
  } catch (error) {
    if (!isEndpointMissing(error)) throw error
  }
  // Older versions of the service only accept reports of agents, so the description contains the message's id.
  if (!agentId.trim()) throw new ApiException('当前版本暂不支持举报单条消息，请在「设置-联系我们」反馈')
  const named = `[消息举报 消息ID:${messageId}] ${description?.trim() ?? ''}`.trim()
  const isSimulated = scene === 'SIM_SINGLE' || scene === 'SIM_GROUP'
  if (!isSimulated) return sendContentReport('standard-agent', agentId, { reasonCode, description: named })
  return sendPhoneAgentReport(agentId, { reasonCode, description: named })
}

/** Lets the user report a message of an AI. Returns true if the report has arrived. */
export async function reportMessage(message: ReportedMessage): Promise<boolean> {
  const name = message.agentName.trim()
  const isReported = await showReportSheet(
    name ? `举报「${name}」的这条消息` : '举报这条 AI 消息',
    `${message.scene} ${message.agentId} ${message.messageId}`,
    (reason, description) => sendMessageReport(message, reason, description),
  )
  if (isReported) showToast('举报已提交，我们会尽快核实处理')
  return isReported
}
