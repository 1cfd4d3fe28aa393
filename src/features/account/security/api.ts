import { type PendingAccountChoice, readPendingAccountChoice } from '@/core/accounts'
import { ApiException, apiGet, apiPost, askObject, envelopeCall, loggingCall, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readText } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type PasswordChangeResult, readPasswordChangeResult } from './accountCheckAnswers'
import { type BlockedUser, readBlockedUser } from './blockedUser'

const readMap = (data: unknown): JsonObject => asJsonObject(data) ?? {}

/** These requests don't need a session, so a refusal must not end one. */
const SIGNED_OUT = { extra: { skipAuth: true } }

/** Replaces a forgotten password. Returns a choice if the phone number has several accounts. */
export async function resetPasswordBySms(
  phone: string,
  code: string,
  password: string,
): Promise<PendingAccountChoice | undefined> {
  const call = apiPost('/login/password/reset', { body: { phone, code, password }, options: SIGNED_OUT })
  const data = readMap(await raisingCall('重设密码失败，请稍后重试', call))
  if (!readBool(data.need_select_account, 'trimmed')) return undefined
  const choice = readPendingAccountChoice(data, 'passwordReset')
  if (!choice) throw new ApiException('账号列表读取失败，请稍后重试')
  return choice
}

export async function selectResetAccount(selectTicket: string, userId: string, password: string): Promise<void> {
  const body = { select_ticket: selectTicket, user_id: userId, password }
  await raisingCall('重设密码失败，请稍后重试', apiPost('/login/password/reset/select', { body, options: SIGNED_OUT }))
}

export interface PasswordStatus {
  readonly hasPassword: boolean
  readonly hasPhone: boolean
  /** Partly hidden. Empty if the service doesn't say. */
  readonly phone: string
}

export async function fetchPasswordStatus(): Promise<PasswordStatus> {
  const data = readMap(await raisingCall('账号信息加载失败，请稍后再试', apiGet('/login/password/status')))
  return { hasPassword: data.has_password === true, hasPhone: data.has_phone === true, phone: readText(data.phone) }
}

export async function setPasswordBySms(code: string, password: string): Promise<void> {
  const call = apiPost('/login/password/set-by-sms', { body: { code, password } })
  await raisingCall('密码设置失败，请稍后再试', call)
}

/** Read the answer with `readMaskedAccount`. */
export const fetchMaskedAccount = (): Promise<unknown> => loggingCall(apiGet('/user/getMockAccount'))

/** Read the answer with `readAccountCheckResult`. */
export const checkAccount = (account: string): Promise<unknown> =>
  loggingCall(apiGet('/user/verifyAccount', { query: { account } }))

/** `checkToken` proves the account check. It is empty if the check returned none. */
export async function changePassword(
  account: string,
  password: string,
  checkToken: string,
): Promise<PasswordChangeResult> {
  const body = { account, password, verify_token: checkToken || undefined }
  const envelope = await envelopeCall(apiPost('/user/changePassword', { body }))
  return envelope.success ? readPasswordChangeResult(envelope.data) : { success: false, message: envelope.message }
}

/** The first step of changing the phone number. Returns the ticket for the second step. */
export async function verifyPhoneChange(method: 'sms' | 'password', code: string, password: string): Promise<string> {
  const fallback = '验证失败，请稍后重试'
  const call = apiPost('/login/phone/change/verify', { body: { method, code, password } })
  const ticket = readText(readMap(await raisingCall(fallback, call)).ticket)
  // Without a ticket, the second step would be refused, after the user has received another code.
  if (!ticket) throw new ApiException(fallback)
  return ticket
}

/** Returns the new number as the service shows it. */
export async function confirmPhoneChange(ticket: string, phone: string, code: string): Promise<string> {
  const call = apiPost('/login/phone/change/confirm', { body: { ticket, phone, code } })
  return readText(readMap(await raisingCall('换绑失败，请稍后重试', call)).phone)
}

/** Read the answer with `readDeletionSnapshot`. */
export async function fetchDeletionSnapshot(): Promise<JsonObject> {
  return readMap(await raisingCall('资产信息加载失败，请稍后重试', apiGet('/user/logout-account/snapshot')))
}

export async function requestAccountDeletion(refreshToken: string | undefined): Promise<void> {
  const call = apiPost('/user/logout-account', { body: refreshToken ? { refresh_token: refreshToken } : {} })
  await raisingCall('注销申请失败，请稍后重试', call)
}

/** People whom the user has blocked. `page` starts at 0. */
export async function fetchBlockedUsers(page: number): Promise<ListPage<BlockedUser>> {
  const call = apiGet('/user/blocked-users', { query: { page, page_size: 20 } })
  const data = await askObject('请稍后重试', call)
  return {
    items: readObjectList(data.items, readBlockedUser),
    hasMore: readBool(data.hasMore ?? data.has_more, 'trimmed'),
    total: readInt(data.total),
  }
}
