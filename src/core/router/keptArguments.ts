import { asJsonObject } from '../json'

/** Ids, names and addresses are shorter. What is longer are people's words: these don't belong into the history. */
const LONGEST_TEXT = 500

const isPlain = (value: unknown) =>
  typeof value === 'string' ? value.length <= LONGEST_TEXT : typeof value === 'number' || typeof value === 'boolean'

/** What of a page's argument outlives a reload: a short text, a number, or the fields that are one. */
export function keepArguments(args: unknown): unknown {
  if (isPlain(args)) return args
  const kept = Object.entries(asJsonObject(args) ?? {}).filter(([, value]) => isPlain(value))
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}
