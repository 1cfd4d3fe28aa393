/*
 * Asks the service for the phone status of the account and parses the answer, or raises an error
 * with a readable message.
 */
import { apiGet, envelopeCall, raiseApiError } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type PhoneBindingStatus, parsePhoneBindingStatus } from '@/core/phoneBinding'

export async function fetchPhoneStatus(): Promise<PhoneBindingStatus> {
  const envelope = await envelopeCall(apiGet('/login/phoneStatus'))
  const data = asJsonObject(envelope.data)
  // A successful answer without an object as its data counts as a failure too.
  if (!envelope.success || !data) raiseApiError(envelope, '获取手机号绑定状态失败')
  return parsePhoneBindingStatus(data)
}
