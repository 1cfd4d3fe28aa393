import { isAbsent, type JsonObject, textOf } from '@/core/json'

const PUBLIC_WORDS = ['1', 'true', 'public', '公开']

/** Whether all users can see the agent. The first field that is present decides. */
export function readPublicFlag(fields: JsonObject): boolean {
  const keys = ['status', 'publicVisible', 'public_visible', 'is_public', 'isPublic']
  const value = keys.map((key) => fields[key]).find((one) => !isAbsent(one))
  if (typeof value === 'number') return Math.trunc(value) === 1
  return PUBLIC_WORDS.includes(textOf(value).trim().toLowerCase())
}
