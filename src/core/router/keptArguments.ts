import { asJsonObject } from '../json'

/**
 * Ids, names and addresses are shorter. Longer texts were written by people, and don't belong in the browser's history.
 */
const LONGEST_TEXT = 500

const isPlain = (value: unknown) =>
  typeof value === 'string' ? value.length <= LONGEST_TEXT : typeof value === 'number' || typeof value === 'boolean'

/**
 * The part of a page's argument that is kept across a reload: a short text, a number, or an object's fields of these
 * kinds.
 */
export function keepArguments(args: unknown): unknown {
  if (isPlain(args)) return args
  const kept = Object.entries(asJsonObject(args) ?? {}).filter(([, value]) => isPlain(value))
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}
