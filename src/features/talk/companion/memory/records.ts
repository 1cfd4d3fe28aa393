import { asJsonObject, type JsonObject, readInt, readObjectList, textOf } from '@/core/json'

/** The service adds new messages to the permanent memory, after every `turnInterval` of them and for a price. */
export interface AutoSummaryConfig {
  readonly enabled: boolean
  readonly turnInterval: number
  readonly energyCostPerSummary: number
  /** New messages since the last summary. */
  readonly accumulatedTurns: number
}

export const MEMORY_LIMIT = 5000
export const NOTE_LIMIT = 200
export const SUMMARY_INTERVALS = [10, 20, 30, 50] as const

const readWhole = (value: unknown, fallback: number) =>
  /^\s*-?\d+\s*$/.test(textOf(value)) ? Number(textOf(value)) : fallback

export function parseAutoSummaryConfig(object: JsonObject): AutoSummaryConfig {
  return {
    enabled: object.enabled === true || object.enabled === 1,
    turnInterval: Math.min(Math.max(readWhole(object.turn_interval, 10), 10), 100),
    energyCostPerSummary: readWhole(object.energy_cost_per_summary, 2),
    accumulatedTurns: readWhole(object.accumulated_turns, 0),
  }
}

export const NO_SUMMARIES = parseAutoSummaryConfig({})

/** A conversation has only one permanent memory. If there are more, the first one is in use. */
export const readPermanentMemory = (data: unknown): string =>
  readObjectList(asJsonObject(data)?.memories, ({ content }) => textOf(content))[0] ?? ''

/** Returns undefined if the answer contains no list of notes. */
export function readAgentNotes(data: unknown): string[] | undefined {
  const notes = asJsonObject(data)?.notes
  return Array.isArray(notes) ? notes.map(textOf) : undefined
}

/**
 * The service shortens notes that are too long. Returns the length that it has kept, or undefined if it has kept all.
 */
export function readNoteCut(data: unknown): number | undefined {
  const object = asJsonObject(data)
  if (object?.truncated !== true) return undefined
  return Number.isInteger(object.max_chars) ? readInt(object.max_chars) : NOTE_LIMIT
}
