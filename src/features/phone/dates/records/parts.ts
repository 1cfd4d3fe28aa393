import { type JsonObject, readText } from '@/core/json'

/** "#rrggbb", whatever else stands in the text; the default where that is no color. */
export function readAccent(value: unknown, fallback: string): string {
  const digits = /^#?([\da-f]+)$/i.exec(readText(value))?.[1]
  return digits ? `#${digits.slice(-6).padStart(6, '0')}` : fallback
}

/** A record in a field, or the default where there is none. */
export const readPart = <T>(value: unknown, read: (object: JsonObject) => T, fallback: T): T =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? read(value as JsonObject) : fallback
