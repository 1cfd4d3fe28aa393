import { isAbsent, type JsonObject, parseWhole, textOf } from '@/core/json'

/** The chat's answers come from two generations of the service: the first key wins, the second is its old name. */
export const either = (object: JsonObject, key: string, alias: string): unknown =>
  isAbsent(object[key]) ? object[alias] : object[key]

export const readOptionalText = (value: unknown): string | undefined => (isAbsent(value) ? undefined : textOf(value))

export const readAnyInt = (value: unknown): number | undefined =>
  typeof value === 'number' ? Math.trunc(value) || 0 : parseWhole(textOf(value))

const wordOf = (value: unknown) => textOf(value).trim().toLowerCase()

export function readFlag(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  return typeof value === 'number'
    ? value !== 0
    : typeof value === 'string' && ['true', '1', 'yes'].includes(wordOf(value))
}

/** On unless the service clearly says no. */
export function readFlagOrOn(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  return typeof value === 'number' ? value !== 0 : !['false', '0'].includes(wordOf(value))
}
