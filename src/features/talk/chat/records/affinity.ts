import { asJsonObject, readOptionalCutInt } from '@/core/json'

/** How close the user and the agent are. */
export interface AffinityInfo {
  readonly affinity: number
  readonly level: number
  /** Points within the current level, out of `levelSpan`. */
  readonly levelProgress: number
  readonly levelSpan: number
  readonly todayGained: number
  readonly dailyCapReached: boolean
}

export function parseAffinity(value: unknown): AffinityInfo | undefined {
  const object = asJsonObject(value)
  if (!object || !('level' in object || 'affinity' in object)) return undefined
  const int = (key: string) => readOptionalCutInt(object[key]) ?? 0
  return {
    affinity: int('affinity'),
    level: 'level' in object ? int('level') : 1,
    levelProgress: int('levelProgress'),
    levelSpan: Math.max(int('levelSpan'), 1),
    todayGained: int('todayGained'),
    dailyCapReached: object.dailyCapReached === true,
  }
}

/** Reads the affinity that comes with a reply, either from its own object or from the reply's fields. */
export function affinityFromPayload(payload: unknown): AffinityInfo | undefined {
  const object = asJsonObject(payload)
  return object && parseAffinity(asJsonObject(object.affinity) ?? object)
}
