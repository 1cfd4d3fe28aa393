import { asJsonObject, type JsonObject, parseJson } from '@/core/json'

/**
 * Finds the innermost record in an answer of the messenger, which can be nested or JSON text. Empty if there is none.
 */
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
