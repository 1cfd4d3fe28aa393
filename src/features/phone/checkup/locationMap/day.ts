/*
 * Turns the loosely typed payload of a report into the day that the map and the sheet show. Fields
 * that are missing or have the wrong type become fallbacks or empty texts, so the views needn't
 * check the payload themselves. The list of places is used twice, for the map's track and for the
 * stops, and its last entry describes where the agent is now.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText, readTextList } from '@/core/json'
import type { CheckupReport } from '../records'
import { joinParts } from '../report/pieces'
import type { DayTrack } from './LocationMap'
import type { Point } from './townGrid'

export interface DayStop {
  readonly name: string
  readonly time: string
  readonly note: string
}

export interface Day {
  readonly track: DayTrack
  /** Where the agent is now. */
  readonly place: string
  /** The kind of place, the time, and how long the agent stays. */
  readonly detail: string
  /**
   * Empty if the city is unknown, even if the payload has a district.
   */
  readonly city: string
  readonly updatedAt: string
  readonly stops: readonly DayStop[]
}

/** Accepts numbers, and texts that contain a number. */
function readDecimal(value: unknown): number | undefined {
  // A blank text must not reach Number, which would turn it into 0. So " " gives undefined, "12.5"
  // gives 12.5, and "abc" becomes NaN and is dropped below.
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}

const readPoint = ({ x, y }: JsonObject): Partial<Point> => ({ x: readDecimal(x), y: readDecimal(y) })

/**
 * Compares with undefined because 0 is a valid coordinate.
 */
const isWhole = (point: Partial<Point>): point is Point => point.x !== undefined && point.y !== undefined

/**
 * A place without a full point isn't drawn in the town, but it still gets 0.5 for what is missing,
 * because the agent's pin needs a position if this is the last place.
 */
const readPlace = (fields: JsonObject): DayTrack['places'][number] => {
  const { lat, lon } = fields
  const point = readPoint(fields)
  return {
    name: readText(fields.name),
    at: typeof lat === 'number' && typeof lon === 'number' ? [lat, lon] : undefined,
    x: point.x ?? 0.5,
    y: point.y ?? 0.5,
    isInTown: isWhole(point),
  }
}

/** A report always gets the same town. */
function seedOf(text: string): number {
  let seed = 0
  // The shift keeps the seed a whole number from 0 to 2^32 - 1. For "ab" it is 97 first, then 97 *
  // 31 + 98 = 3105.
  for (const letter of text) seed = (seed * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  return seed
}

export function readDay({ id, avatarUrl, payload }: Pick<CheckupReport, 'id' | 'avatarUrl' | 'payload'>): Day {
  const places = readMapList(payload.places)
  // Without places, the empty object lets the reads below end in their fallbacks.
  const last = places.at(-1) ?? {}
  const { hasRealMap, centerLat, centerLon, roads } = payload
  // Rounds down, so 45.8 shows as 45 minutes, and a stay of less than one minute isn't mentioned.
  const stay = Math.floor(readDecimal(last.stayMinutes) ?? 0)
  return {
    track: {
      places: places.map(readPlace),
      route: readMapList(payload.routePoints).map(readPoint).filter(isWhole),
      roads: readTextList(typeof roads === 'string' ? [roads] : roads),
      center:
        hasRealMap === true && typeof centerLat === 'number' && typeof centerLon === 'number'
          ? [centerLat, centerLon]
          : undefined,
      seed: seedOf(id),
      avatarUrl,
    },
    place: readText(payload.currentPlace) || readText(last.name) || '当前位置',
    detail: joinParts(readText(last.category), readText(last.time), stay > 0 ? `停留 ${stay} 分钟` : ''),
    city: readText(payload.city) && joinParts(readText(payload.city), readText(payload.district)),
    updatedAt: readText(payload.updatedAt) || '刚刚',
    stops: places.map(({ name, time, note }) => ({ name: readText(name), time: readText(time), note: readText(note) })),
  }
}
