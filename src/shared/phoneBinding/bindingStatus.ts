import { type PhoneBindingStatus, phoneBindingStatus } from '@/core/phoneBinding'
import { session } from '@/core/session'
import { fetchPhoneStatus } from './api'

let running: { answer: Promise<PhoneBindingStatus>; isCurrent: () => boolean } | undefined

async function readStatus(isCurrent: () => boolean): Promise<PhoneBindingStatus> {
  const status = await fetchPhoneStatus()
  if (isCurrent()) phoneBindingStatus.set(status)
  return status
}

/**
 * Loads the status. Calls at the same time share one request. If the user or the status changes meanwhile, the answer
 * is outdated: it isn't stored, and later calls send a new request.
 */
export function loadPhoneBindingStatus(): Promise<PhoneBindingStatus> {
  if (running?.isCurrent()) return running.answer
  const [generation, known] = [session.generation(), phoneBindingStatus.get()]
  const isCurrent = () => generation === session.generation() && known === phoneBindingStatus.get()
  const answer = readStatus(isCurrent).finally(() => {
    if (running === run) running = undefined
  })
  const run = { answer, isCurrent }
  running = run
  return answer
}

/** Like `loadPhoneBindingStatus`, but returns undefined if that fails. */
export async function fetchPhoneBindingStatusOnce(): Promise<PhoneBindingStatus | undefined> {
  try {
    return await loadPhoneBindingStatus()
  } catch (error) {
    console.warn(`[绑定手机号] 读取绑定状态失败: ${error}`)
    return undefined
  }
}
