import type { OutboxEntry } from '@/shared/outbox'
import type { DateEvent, DateSession } from '../records/session'

/** What the user does on a date that costs something, or must not be done twice. */
export type StepName = 'start' | 'line' | 'purchase' | 'finish'

/** Where the outbox keeps such a step. */
export const placeOf = (sessionId: string, name: StepName): string => `${sessionId} ${name}`

type Known = Pick<DateSession, 'events'>

export const newEvents = (now: Known, before: Known): readonly DateEvent[] =>
  now.events.filter(({ id }) => !before.events.some((event) => event.id === id))

/** What has happened since something was sent; nothing when that can't be told. */
export function eventsSince({ details }: Pick<OutboxEntry, 'details'>, { events }: Known): readonly DateEvent[] {
  const last = events.findIndex(({ id }) => id === details.last)
  return last < 0 ? [] : events.slice(last + 1)
}

/** Of what was sent without an answer, maybe at an earlier visit: whatever stands in the date all the same. */
export const findArrived = (entries: readonly OutboxEntry[], sessionId: string, date: Known): readonly OutboxEntry[] =>
  entries.filter((entry) => {
    const { place, key, state } = entry
    if (state === 'sending' || state === 'refused' || !place.startsWith(`${sessionId} `)) return false
    const isLine = place === placeOf(sessionId, 'line')
    return eventsSince(entry, date).some(({ userContent }) => !isLine || userContent === key)
  })
