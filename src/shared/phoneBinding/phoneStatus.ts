import { ApiException, apiGet, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type PhoneBindingStatus, parsePhoneBindingStatus, phoneBindingStatus } from '@/core/phoneBinding'
import { session } from '@/core/session'

const FAILED = '获取手机号绑定状态失败'

let running: Promise<PhoneBindingStatus | undefined> | undefined

async function readPhoneStatus(): Promise<PhoneBindingStatus | undefined> {
  const asked = session.generation()
  try {
    const data = asJsonObject(await raisingCall(FAILED, apiGet('/login/phoneStatus')))
    if (!data) throw new ApiException(FAILED)
    const status = parsePhoneBindingStatus(data)
    if (asked === session.generation()) phoneBindingStatus.set(status)
    return status
  } catch (error) {
    console.warn('[绑定手机号] 读取绑定状态失败:', error)
    return undefined
  }
}

/** Asks whether the account has a phone number, and tells it to `phoneBindingStatus`. Nothing when that fails. */
export function loadPhoneStatus(): Promise<PhoneBindingStatus | undefined> {
  if (running) return running
  const asking = readPhoneStatus().finally(() => {
    if (running === asking) running = undefined
  })
  running = asking
  return asking
}

// The next account must not get the answer about the last one.
session.onUserChange(() => {
  running = undefined
})
