import { ApiException, hasCode, hasPhoneBindCode } from '@/core/api'
import { isDelistedCode } from '@/shared/delistedChats'
import { type ChatStreamEvent, isNotChargedFailure } from './records/streamEvent'

/** The service's code for insufficient energy. Streams may use "INSUFFICIENT_ENERGY" instead. */
export const ENERGY_SHORT = 40201

export class InsufficientEnergyError extends ApiException {
  override name = 'InsufficientEnergyError'
  constructor() {
    super('能量不足', ENERGY_SHORT)
  }
}

/** Works for errors of normal requests and of streams. */
export const isEnergyShort = (error: unknown): boolean => hasCode(error, ENERGY_SHORT)

/** The reply broke off and wasn't charged. */
export class StreamInterruptedError extends Error {
  override name = 'StreamInterruptedError'
  constructor(
    message: string,
    readonly partialText: string,
  ) {
    super(message)
  }
}

/** Returns the error for an "error" event of a stream. */
export function failureOfEvent(event: ChatStreamEvent, partialText: string): Error {
  const code = event.code?.trim() ?? ''
  const said = event.message?.trim() ?? ''
  const message = said || '回复生成失败，请重试'
  if (hasPhoneBindCode({ code })) return new ApiException(said, Number(code), { code: Number(code), message: said })
  if (code === 'INSUFFICIENT_ENERGY' || code === String(ENERGY_SHORT)) return new InsufficientEnergyError()
  if (isDelistedCode(code)) return new ApiException(said, Number(code))
  if (isNotChargedFailure(event)) return new StreamInterruptedError(message, partialText)
  return new ApiException(message, ['42910', '42920'].includes(code) ? Number(code) : undefined)
}

/** The service has no code for this, so the text of its message is checked. */
export function mentionsModelUnavailable(text: string): boolean {
  const words = text.replace(/\s+/g, '')
  return words.includes('当前模型暂不可用') || (words.includes('模型') && words.includes('选择其他模型'))
}

export const isModelUnavailableError = (error: unknown): boolean =>
  error instanceof ApiException && mentionsModelUnavailable(error.message)
