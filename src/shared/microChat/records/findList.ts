import { asJsonObject, parseJson } from '@/core/json'

function parseOrNothing(text: string): unknown {
  try {
    return parseJson(text)
  } catch {
    return undefined
  }
}

/** Finds the list in an answer of the messenger, which can be nested in several ways. Empty if there is none. */
export function findList(answer: unknown, keys: readonly string[]): readonly unknown[] {
  if (typeof answer === 'string') return answer.trim() ? findList(parseOrNothing(answer), keys) : []
  if (Array.isArray(answer)) return answer
  const object = asJsonObject(answer)
  if (!object) return []
  for (const key of keys) {
    const inner = object[key]
    if (Array.isArray(inner)) return inner
    const found = findList(inner, keys)
    if (found.length > 0) return found
  }
  return []
}
