import { asJsonObject } from '@/core/json'

const ID_KEYS = ['model_id', 'modelId', 'data', 'result']
const DEEPEST = 5

function findId(value: unknown, readNumber: (value: number) => string, depth = 0): string {
  if (depth >= DEEPEST) return ''
  if (typeof value === 'string') {
    const text = value.trim()
    // Some answers contain "success" instead of the id.
    return text.toLowerCase() === 'success' ? '' : text
  }
  if (typeof value === 'number') return readNumber(value)
  const object = asJsonObject(value)
  if (!object) return ''
  for (const key of ID_KEYS) {
    const found = findId(object[key], readNumber, depth + 1)
    if (found) return found
  }
  return ''
}

/** Finds the agent's id in a page's argument: the id itself, a record, or an answer with such a record. */
export const extractAgentId = (value: unknown): string => findId(value, () => '')

/** Finds the id in the answer to creating an agent, where it can also be a number. */
export const extractCreatedAgentId = (value: unknown): string => findId(value, String)
