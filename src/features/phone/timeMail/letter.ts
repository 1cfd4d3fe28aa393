/*
 * Turns the service's JSON for a letter into a TimeMailLetter and derives from it what the pages
 * show. The two status strings stay as the service sent them, and the small predicates compare
 * them, so callers test a letter with those instead of with string literals. letterStatusStyle
 * builds on the predicates to pick one label, icon and tone, and formatLetterTime puts the
 * optional times into words.
 */
import { fieldsOf, readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readOptionalText, readText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { IconName } from '@/ui/Icon'
import { formatClockTime, formatFullDate, formatMonthDay } from '@/ui/text/times'

/** A letter to an agent, with the reply when there is one. */
export interface TimeMailLetter {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string
  readonly agentId: string
  readonly userName: string
  readonly subject: string
  readonly body: string
  readonly paperCode: string
  readonly stampCode: string
  /**
   * Kept as plain text, so an unknown value is possible. Anything other than SCHEDULED or
   * CANCELLED is shown as a delivered letter.
   */
  readonly deliveryStatus: string
  readonly scheduledAt: Date | undefined
  readonly deliveredAt: Date | undefined
  readonly isReplyRequested: boolean
  /**
   * Independent of the delivery status. Code that matters here knows NONE, PENDING, PROCESSING,
   * READY, WAITING_ENERGY and FAILED, and a value outside these gets the look of a letter that
   * waits for its reply.
   */
  readonly replyStatus: string
  readonly replyContent: string
  readonly energyCost: number
  /**
   * Undefined lets ReplySection use its own explanation for the failed reply.
   */
  readonly failureReason: string | undefined
  readonly repliedAt: Date | undefined
  readonly isUnread: boolean
  readonly createTime: Date | undefined
}

export const UNTITLED = '未命名的信'

/**
 * The second argument of a reader is its fallback, so a letter without a delivery status counts as
 * DELIVERED and one without a reply status as NONE. The id has no fallback, because every later
 * request for the letter is made with it.
 */
export function readTimeMailLetter(object: JsonObject): TimeMailLetter {
  const of = fieldsOf(object)
  return {
    id: requireId(object.id),
    agentId: readText(of('modelId')),
    agentName: readText(of('agentName'), '智能体'),
    agentAvatarUrl: readText(of('agentAvatarUrl')),
    userName: readText(of('userName'), '我'),
    subject: readText(object.subject, UNTITLED),
    body: readText(object.body),
    paperCode: readText(of('stationeryCode'), 'MOON'),
    stampCode: readText(of('stampCode'), 'STAR'),
    deliveryStatus: readText(of('deliveryStatus'), 'DELIVERED'),
    scheduledAt: readTime(of('scheduledAt')),
    deliveredAt: readTime(of('deliveredAt')),
    isReplyRequested: readTruthy(of('replyRequested')),
    replyStatus: readText(of('replyStatus'), 'NONE'),
    replyContent: readText(of('replyContent')),
    energyCost: readInt(of('energyCost'), 50),
    failureReason: readOptionalText(of('failureReason')),
    repliedAt: readTime(of('repliedAt')),
    isUnread: readTruthy(object.unread),
    createTime: readTime(of('createTime')),
  }
}

/**
 * The predicates ask only for the status they compare, so they also accept objects that aren't
 * whole letters.
 */
type Delivery = Pick<TimeMailLetter, 'deliveryStatus'>
type Reply = Pick<TimeMailLetter, 'replyStatus'>

export const isScheduled = ({ deliveryStatus }: Delivery) => deliveryStatus === 'SCHEDULED'
export const isCancelled = ({ deliveryStatus }: Delivery) => deliveryStatus === 'CANCELLED'
export const isReplyReady = ({ replyStatus }: Reply) => replyStatus === 'READY'
export const isReplyInProgress = ({ replyStatus }: Reply) => ['PENDING', 'PROCESSING'].includes(replyStatus)
/** The reply has failed. The user can request it again for free. */
export const hasReplyStopped = ({ replyStatus }: Reply) => ['WAITING_ENERGY', 'FAILED'].includes(replyStatus)

/** The name of a class in `mailLook.module.css`, which sets `--tone`. */
export type MailTone = 'accent' | 'rose' | 'teal' | 'amber' | 'muted'

interface StatusLook {
  readonly label: string
  readonly icon: IconName
  readonly tone: MailTone
}

/**
 * The order decides. A withdrawn or scheduled letter shows its delivery state whatever its reply
 * status is, and the reply status counts only if a reply was requested. For example, a SCHEDULED
 * letter with reply status PENDING gets '等待投递', and once it is DELIVERED the same PENDING falls
 * through to '等待回信'.
 */
export function letterStatusStyle(letter: TimeMailLetter): StatusLook {
  if (isCancelled(letter)) return { label: '已撤回', icon: 'undo', tone: 'muted' }
  if (isScheduled(letter)) return { label: '等待投递', icon: 'schedule', tone: 'amber' }
  if (!letter.isReplyRequested) return { label: '已送达', icon: 'done_all', tone: 'teal' }
  switch (letter.replyStatus) {
    case 'READY':
      return { label: '回信已抵达', icon: 'mark_email_unread', tone: 'rose' }
    case 'WAITING_ENERGY':
      return { label: '等待补充能量', icon: 'bolt', tone: 'amber' }
    case 'FAILED':
      return { label: '回信暂未抵达', icon: 'error_outline', tone: 'rose' }
    default:
      return { label: '等待回信', icon: 'pending', tone: 'accent' }
  }
}

/**
 * Leaves out the year if it is the current one in the device's time zone. With now in March 2025,
 * a time in January 2025 gets the month and day, but one in December 2024 gets the full date,
 * although it is only a few months old.
 */
export function formatLetterTime(time: Date | undefined, now = new Date()): string {
  if (!time) return '时间未知'
  const date = time.getFullYear() === now.getFullYear() ? formatMonthDay(time) : formatFullDate(time)
  return `${date} ${formatClockTime(time)}`
}
