import { UnclearAnswerError } from './api/failures'
import { readText } from './json'

/**
 * Reads a record's id, the only field that is required, because without it nothing can be opened or told apart.
 * `readObjectList` leaves out records without one. The error is an `UnclearAnswerError`, not a refusal: what was paid
 * for may have been done.
 */
export function requireId(value: unknown, unreadable = '数据格式异常，请稍后重试'): string {
  const id = typeof value === 'object' ? '' : readText(value)
  if (!id) throw new UnclearAnswerError(unreadable)
  return id
}
