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
 * Asks the service; whoever asks meanwhile gets the same answer. An answer to a question from before a sign-in, a
 * binding or a refusal says nothing about now, so it is not kept and not shared.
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

/** For those who can do without it: nothing when the service can't tell. */
export async function fetchPhoneBindingStatusOnce(): Promise<PhoneBindingStatus | undefined> {
  try {
    return await loadPhoneBindingStatus()
  } catch (error) {
    console.warn(`[绑定手机号] 读取绑定状态失败: ${error}`)
    return undefined
  }
}
