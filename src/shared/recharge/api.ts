/*
 * Asks the service whether recharging is open and reduces its loosely typed answer to a flag and a
 * message.
 */
import { apiGet, askObject } from '@/core/api'
import { isAbsent, type JsonObject, readText, textOf } from '@/core/json'

/** Recharging can be closed for maintenance. */
export interface RechargeStatus {
  readonly enabled: boolean
  /** Why it is closed. */
  readonly message: string
}

const LIMIT_MS = 3000
const CLOSED = '充值服务维护中，请稍后再试'

/** Recharging is open unless the service clearly says no. */
function readEnabled(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return value !== 0
  // Text is trimmed and lowercased first, so " False " closes recharging, while "soon" or a
  // missing value leaves it open.
  return isAbsent(value) || !['false', '0'].includes(textOf(value).trim().toLowerCase())
}

export function parseRechargeStatus(data: JsonObject): RechargeStatus {
  const enabled = readEnabled(data.enabled)
  // The default reason applies only when closed: 0 without a message gives `CLOSED`, 2 gives an
  // empty text.
  return { enabled, message: readText(data.message, enabled ? '' : CLOSED) }
}

export async function fetchRechargeStatus(): Promise<RechargeStatus> {
  const options = { sendTimeout: LIMIT_MS, receiveTimeout: LIMIT_MS }
  const call = apiGet('/api/recharge/status', { options })
  return parseRechargeStatus(await askObject('充值状态加载失败', call, '充值状态数据无效'))
}
