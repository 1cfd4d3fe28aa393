import { asJsonObject } from '@/core/json'

const ID_KEYS = ['model_id', 'modelId', 'data', 'result']
const DEEPEST = 5

function findId(value: unknown, readNumber: (value: number) => string, depth = 0): string {
  if (depth >= DEEPEST) return ''
  if (typeof value === 'string') {
    const text = value.trim()
    // Some answers say "success" where others give the identifier.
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

/** The agent that an argument names: a text, a record that holds it, or an answer around such a record. */
export const extractAgentId = (value: unknown): string => findId(value, () => '')

/** The same for the answer to creating an agent, where the identifier may be a number. */
export const extractCreatedAgentId = (value: unknown): string => findId(value, String)
