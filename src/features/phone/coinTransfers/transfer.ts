import { pickBool, pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'

/** A transfer of virtual coins between the user and an agent. */
export interface Transfer {
  readonly isFromUser: boolean
  readonly amount: number
  readonly remark: string
  /** "WAITING", "ACCEPTED", "RETURNED" or "EXPIRED". */
  readonly status: string
  /** Whether the user can accept the coins now. */
  readonly canReceive: boolean
  /** The service's text for the status. */
  readonly statusText: string
  /** All times are in the service's format. */
  readonly createTime: string | undefined
  readonly acceptTime: string | undefined
  readonly returnTime: string | undefined
  readonly expireTime: string | undefined
}

export function readTransfer(fields: JsonObject): Transfer {
  const amount = Number(readText(fields.amount, '0'))
  const readType = (...keys: string[]) => pickTextOr(fields, keys).toUpperCase()
  return {
    isFromUser: readType('fromType', 'from_type') === 'USER' && readType('toType', 'to_type') === 'AGENT',
    amount: Number.isFinite(amount) ? amount : 0,
    remark: pickTextOr(fields, ['remark']),
    status: pickTextOr(fields, ['status'], 'WAITING').toUpperCase(),
    canReceive: pickBool(fields, ['canReceive', 'can_receive'], false),
    statusText: pickTextOr(fields, ['statusText', 'status_text'], '等待领取'),
    createTime: pickText(fields, ['createTime', 'create_time']),
    acceptTime: pickText(fields, ['acceptTime', 'accept_time']),
    returnTime: pickText(fields, ['returnTime', 'return_time']),
    expireTime: pickText(fields, ['expireTime', 'expire_time']),
  }
}

const ENDS: Readonly<Record<string, string>> = {
  ACCEPTED: '转账已被领取',
  RETURNED: '转账已退还',
  EXPIRED: '转账已过期',
}

export const titleOf = ({ status, canReceive, isFromUser }: Transfer): string =>
  ENDS[status] ?? (canReceive ? '收到一笔转账' : isFromUser ? '等待对方收款' : '等待领取')
