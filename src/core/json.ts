/**
 * Forgiving readers for values in an answer: a value of the wrong kind gives the field's default,
 * never a failure. Readers that try several keys of an object are in `fields.ts`.
 */
import { parseTime } from './chinaTime'

export type JsonObject = Record<string, unknown>

export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined

/** The text form of any value; objects as JSON, so that a log or a label never reads "[object Object]". */
export function textOf(value: unknown): string {
  if (isAbsent(value)) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

export function readText(value: unknown, fallback = ''): string {
  const text = textOf(value).trim()
  return text === '' || text === 'null' ? fallback : text
}

export const readOptionalText = (value: unknown): string | undefined => readText(value) || undefined

/** The text unchanged, including blanks. For texts that people wrote. */
export const readRawText = (value: unknown, fallback = ''): string => (isAbsent(value) ? fallback : textOf(value))

export const readOptionalRawText = (value: unknown): string | undefined => (isAbsent(value) ? undefined : textOf(value))

/** Undefined for "4.2", "" and "0x10". */
export function parseWhole(text: string): number | undefined {
  return /^\s*[+-]?\d+\s*$/.test(text) ? Number(text) : undefined
}

/** Undefined for 4.2. `readOptionalCutInt` returns 4. */
export function readOptionalInt(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isInteger(value) ? value : undefined
  return parseWhole(textOf(value))
}

export const readOptionalCutInt = (value: unknown): number | undefined =>
  typeof value === 'number' ? Math.trunc(value) || 0 : parseWhole(textOf(value))

export function readInt(value: unknown, fallback = 0): number {
  if (typeof value === 'number') return Number.isFinite(value) ? Math.trunc(value) : fallback
  return parseWhole(textOf(value)) ?? fallback
}

export function readPositiveInt(value: unknown, fallback: number): number {
  const number = readInt(value, fallback)
  return number > 0 ? number : fallback
}

/**
 * The service writes booleans in three ways, depending on the age of the request. Each record names its own: "plain"
 * doesn't accept the text "1", and "strict" accepts no number but 1.
 */
export function readBool(value: unknown, variant: 'plain' | 'trimmed' | 'strict' = 'plain'): boolean {
  if (typeof value === 'boolean') return value
  if (variant === 'strict') return textOf(value).toLowerCase() === 'true' || textOf(value) === '1'
  if (typeof value === 'number') return value !== 0
  if (variant === 'plain') return textOf(value).toLowerCase() === 'true'
  return ['true', '1'].includes(textOf(value).trim().toLowerCase())
}

/** The end of the year 9999. Later times can't be written in the usual form and count as missing. */
const LAST_TIME = 253_402_300_799_999

/** From milliseconds since 1970. */
export const timeAt = (milliseconds: number): Date | undefined =>
  Math.abs(milliseconds) <= LAST_TIME ? new Date(milliseconds) : undefined

export const readTime = (value: unknown): Date | undefined => parseTime(readText(value))

export function asJsonObject(value: unknown): JsonObject | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as JsonObject) : undefined
}

/**
 * For a list that isn't the main part of an answer: if no record can be read, the list is empty and the rest of the
 * answer still counts.
 */
export function readSideList<T>(value: unknown, read: (item: JsonObject) => T): T[] {
  try {
    return readObjectList(value, read)
  } catch (error) {
    console.debug('unreadable records left out:', error)
    return []
  }
}

/** Leaves out records that can't be read. Fails when none can: then the answer itself is wrong. */
export function readObjectList<T>(value: unknown, read: (item: JsonObject) => T): T[] {
  if (!Array.isArray(value)) return []
  const failures: unknown[] = []
  const items = value.flatMap((item) => {
    const object = asJsonObject(item)
    if (!object) return []
    try {
      return [read(object)]
    } catch (error) {
      failures.push(error)
      return []
    }
  })
  if (failures.length === 0) return items
  if (items.length === 0) throw failures[0]
  console.debug('unreadable records left out:', failures)
  return items
}

export function readTextList(value: unknown): string[] {
  return Array.isArray(value) ? value.map((item) => readText(item)).filter(Boolean) : []
}

const STRING_OR_NUMBER = /"(?:[^"\\]|\\.)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g

/**
 * Parses an answer without rounding whole numbers beyond 2^53: those become texts with all their digits,
 * because they are identifiers.
 */
export function parseJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text)
  return JSON.parse(
    text.replace(STRING_OR_NUMBER, (token) =>
      /^-?\d+$/.test(token) && !Number.isSafeInteger(Number(token)) ? `"${token}"` : token,
    ),
  )
}
