import { readMapList } from '@/core/fields'
import { type JsonObject, parseWhole, readText } from '@/core/json'

export interface Visit {
  /** True for a search, false for a visited page. */
  readonly isSearch: boolean
  readonly title: string
  readonly site: string
  readonly note: string
  readonly time: string
}

const readVisit = (fields: JsonObject): Visit => ({
  isSearch: fields.isSearch === true,
  title: readText(fields.title),
  site: readText(fields.site),
  note: readText(fields.note),
  time: readText(fields.time),
})

/** For a time such as "09:30". A text without an hour counts as earlier. */
function timeOfDay(time: string): string {
  const hour = parseWhole(time.split(':')[0] ?? '')
  if (hour === undefined) return '更早'
  if (hour <= 5) return '凌晨'
  if (hour <= 11) return '上午'
  return hour <= 17 ? '下午' : '晚上'
}

/** The groups are in the order in which they first appear in the report. */
export function groupVisits(payload: JsonObject): ReadonlyMap<string, readonly Visit[]> {
  const groups = new Map<string, Visit[]>()
  for (const visit of readMapList(payload.entries).map(readVisit)) {
    const name = timeOfDay(visit.time)
    groups.set(name, [...(groups.get(name) ?? []), visit])
  }
  return groups
}
