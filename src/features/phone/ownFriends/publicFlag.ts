import { isAbsent, type JsonObject, textOf } from '@/core/json'

const PUBLIC_WORDS = ['1', 'true', 'public', '公开']

/** Whether everybody may see an agent. The first key that is there decides. */
export function readPublicFlag(fields: JsonObject): boolean {
  const keys = ['status', 'publicVisible', 'public_visible', 'is_public', 'isPublic']
  const value = keys.map((key) => fields[key]).find((one) => !isAbsent(one))
  if (typeof value === 'number') return Math.trunc(value) === 1
  return PUBLIC_WORDS.includes(textOf(value).trim().toLowerCase())
}
