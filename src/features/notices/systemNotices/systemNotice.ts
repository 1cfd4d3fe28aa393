import { pickTextOr } from '@/core/fields'
import { type JsonObject, readBool, readText, readTime, textOf } from '@/core/json'
import { readNoticeImages } from './noticeRecords'

/** The agent whose review or content check a notice is about. */
export interface AgentReviewRef {
  /** 2 for an agent of the simulated phone, 1 for all others. */
  readonly agentKind: 1 | 2
  readonly agentId: string
  /** True for an automatic content check, false for a review. */
  readonly isCheck: boolean
}

export interface SystemNotice {
  readonly id: string
  readonly kind: 'text' | 'textImage'
  readonly title: string
  readonly content: string
  readonly createTime: Date
  readonly imageUrls: readonly string[]
  readonly hasRead: boolean
  readonly agentReview: AgentReviewRef | undefined
  /** The agent has passed, so there is no result to read or to appeal against. Only the notice's title tells this. */
  readonly hasPassed: boolean
  /** The agent that the user had reported. Only set if the report was rejected. */
  readonly reportedAgentId: string | undefined
}

/** Reads for example "agent_review:2:10001". The id may contain colons. */
export function parseAgentReviewRef(type: string): AgentReviewRef | undefined {
  const [, prefix, kind = '', id = ''] = /^(agent_review|agent_content_review):([^:]*):(.*)$/s.exec(type) ?? []
  const agentId = id.trim()
  if (!prefix || !agentId) return undefined
  return { agentKind: Number(kind) === 2 ? 2 : 1, agentId, isCheck: prefix === 'agent_content_review' }
}

const parseReportedAgent = (type: string): string | undefined =>
  /^content_report_result:REJECT:(.*)$/s.exec(type)?.[1]?.trim() || undefined

export function parseSystemNotice(object: JsonObject): SystemNotice {
  const type = textOf(object.type)
  const imageUrls = readNoticeImages(object.images ?? object.image_urls)
  return {
    id: textOf(object.id),
    kind: imageUrls.length > 0 || type === 'image' ? 'textImage' : 'text',
    title: readText(object.title, '系统通知'),
    // this is how the service spells "description"
    content: pickTextOr(object, ['dcription', 'content']),
    createTime: readTime(object.create_time ?? object.createTime) ?? new Date(),
    imageUrls,
    hasRead: readBool(object.has_read ?? object.is_read, 'strict'),
    agentReview: parseAgentReviewRef(type),
    hasPassed: textOf(object.title).includes('审核通过'),
    reportedAgentId: parseReportedAgent(type),
  }
}
