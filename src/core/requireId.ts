import { UnclearAnswerError } from './api/failures'
import { readText } from './json'

/**
 * The one field that a record can't do without: nothing could be opened or told apart. `readObjectList` leaves such a
 * record out. Everything else has a default, or one odd record would cost people what stands around it. An answer without
 * it is no refusal: what was paid for may have been done.
 */
export function requireId(value: unknown, unreadable = '数据格式异常，请稍后重试'): string {
  const id = typeof value === 'object' ? '' : readText(value)
  if (!id) throw new UnclearAnswerError(unreadable)
  return id
}
