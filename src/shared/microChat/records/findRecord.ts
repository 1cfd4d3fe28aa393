import { asJsonObject, type JsonObject, parseJson } from '@/core/json'

/** The innermost record of an answer of the messenger, which may wrap it or write it as a text; an empty one for none. */
export function findRecord(answer: unknown): JsonObject {
  if (typeof answer === 'string') {
    try {
      return findRecord(parseJson(answer))
    } catch {
      return {}
    }
  }
  const object = asJsonObject(answer)
  if (!object) return {}
  for (const key of ['result', 'data']) {
    const inner = findRecord(object[key])
    if (Object.keys(inner).length > 0) return inner
  }
  return object
}
