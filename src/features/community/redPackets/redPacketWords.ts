/*
 * Turns the state of a red packet into the texts that the card and the dialog show. A share that
 * the user has comes first, then the end of the packet, then a reason that blocks the user, and
 * last the remaining shares.
 */
import type { CommentRedPacket } from '@/shared/comments/redPacket'
import { DAY, formatClockTime, formatFirstHour } from '@/ui/text/times'

export const isRedPacketFinished = ({ status }: Pick<CommentRedPacket, 'status'>): boolean =>
  status === 'FINISHED' || status === 'EXPIRED' || status === 'REFUNDED'

const REASONS: Readonly<Record<string, string>> = {
  IS_AUTHOR: '这是你发的红包',
  UNDER_REVIEW: '留言审核中，稍后可抢',
  EXPIRED: '红包已过期',
  FINISHED: '手慢了，已被抢完',
  ALREADY_GRABBED: '你已经抢过啦',
  NOT_FOLLOWED: '关注作者后才能抢',
}

/** Returns why the user can't take a share. */
export function blockedReasonText(packet: CommentRedPacket): string {
  const { blockedReason, requiredChatCount, myChatCount } = packet
  // A reason that isn't in the table gives an empty text, and the status line then falls back to
  // the remaining shares.
  if (blockedReason !== 'NOT_ENOUGH_CHAT') return REASONS[blockedReason] ?? ''
  const left = requiredChatCount - myChatCount
  // With 10 messages required and 7 sent, 3 are left. If none are left but the service still
  // blocks the user, the general condition is shown instead of a count of 0 or less.
  return left < 1 ? `聊满${requiredChatCount}句才能抢` : `再和 TA 聊 ${left} 句就能抢`
}

export function redPacketStatusLine(packet: CommentRedPacket): string {
  if (packet.grabbed) return `你抢到 ${packet.myAmount} 铜币`
  if (isRedPacketFinished(packet)) return packet.status === 'FINISHED' ? '已被抢完' : '已过期'
  const reason = packet.canGrab ? '' : blockedReasonText(packet)
  const kind = packet.mode === 'EQUAL' ? '普通红包' : '拼手气红包'
  return reason || `${kind} · 还剩 ${packet.remainCount}/${packet.totalCount} 个`
}

/** For example "5分钟前", "08:30" within the last day, or "3-7 09:05". Empty without a time. */
export function formatClaimTime(milliseconds: number, now = Date.now()): string {
  if (milliseconds < 1) return ''
  const time = new Date(milliseconds)
  // getMonth counts from 0, so March needs the 1 added to become 3.
  const day = now - milliseconds < DAY ? '' : `${time.getMonth() + 1}-${time.getDate()} `
  return formatFirstHour(time, new Date(now)) ?? day + formatClockTime(time)
}
