import { type JsonObject, readText } from '@/core/json'

/**
 * Reads a hexadecimal color, with or without "#" and alpha, and returns "#rrggbb". Returns the fallback for anything
 * else.
 */
export function readAccent(value: unknown, fallback: string): string {
  const digits = /^#?([\da-f]+)$/i.exec(readText(value))?.[1]
  return digits ? `#${digits.slice(-6).padStart(6, '0')}` : fallback
}

/** Reads a nested record, or returns the fallback if there is none. */
export const readPart = <T>(value: unknown, read: (object: JsonObject) => T, fallback: T): T =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? read(value as JsonObject) : fallback
