/*
 * Reads the service's record of a couple into typed fields. Names are accepted in camel case and
 * snake case, and most missing values get a default, so callers can show a relation that hasn't
 * begun: status NONE, level 1, intimacy 0. Dates, pictures and the next threshold stay undefined
 * instead.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseWhole, readOptionalCutInt, readText, readTime, textOf } from '@/core/json'

/** The romantic relationship of the user and an agent. */
export interface RomanceRelation {
  /** "NONE" by default. */
  readonly status: string
  readonly intimacy: number
  readonly level: number
  readonly levelStart: number
  /**
   * Unlike the other numbers, this has no default, so callers must handle undefined.
   */
  readonly nextLevelAt: number | undefined
  /** 0 to 1. */
  readonly levelProgress: number
  readonly establishedAt: Date | undefined
  /** The pictures that the two use as a couple. */
  readonly userAvatarUrl: string | undefined
  readonly agentAvatarUrl: string | undefined
  /** The most intimacy that each kind of attention can add in a day. */
  readonly dailyCaps: Readonly<Record<string, number>>
}

const readShare = (value: unknown) => {
  const number = Number(readText(value, '0'))
  // NaN has to be caught first, because Math.min and Math.max would pass it on. After that, 1.7
  // becomes 1 and -0.5 becomes 0.
  return Number.isNaN(number) ? 0 : Math.min(1, Math.max(0, number))
}

/**
 * Numbers lose their fraction, so 2.9 becomes 2. Texts must be whole numbers or they count as 0,
 * and a value that isn't an object gives an empty record.
 */
const readCaps = (value: unknown): Record<string, number> =>
  Object.fromEntries(
    Object.entries(asJsonObject(value) ?? {}).map(([kind, cap]) => [
      kind,
      typeof cap === 'number' ? Math.trunc(cap) : (parseWhole(textOf(cap)) ?? 0),
    ]),
  )

export const readRomanceRelation = (fields: JsonObject): RomanceRelation => ({
  status: pickTextOr(fields, ['status'], 'NONE'),
  intimacy: pickInt(fields, ['intimacy']) ?? 0,
  level: pickInt(fields, ['level']) ?? 1,
  levelStart: pickInt(fields, ['levelStart', 'level_start']) ?? 0,
  nextLevelAt: readOptionalCutInt(fields.nextLevelAt ?? fields.next_level_at),
  levelProgress: readShare(fields.levelProgress ?? fields.level_progress),
  establishedAt: readTime(fields.establishedAt ?? fields.established_at),
  userAvatarUrl: pickText(fields, ['userAvatarUrl', 'user_avatar_url']),
  agentAvatarUrl: pickText(fields, ['agentAvatarUrl', 'agent_avatar_url']),
  dailyCaps: readCaps(fields.dailyCaps ?? fields.daily_caps),
})

/**
 * Case doesn't matter, but spaces around the status aren't removed here.
 */
export const isRomanceActive = ({ status }: Pick<RomanceRelation, 'status'>): boolean =>
  status.toUpperCase() === 'ACTIVE'
