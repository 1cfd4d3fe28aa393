import type { OutboxEntry } from '@/shared/outbox'
import type { DateEvent, DateSession } from '../records/session'

/** Actions that cost something or must not be done twice. */
export type StepName = 'start' | 'line' | 'purchase' | 'finish'

/** The place of an action in the outbox. */
export const placeOf = (sessionId: string, name: StepName): string => `${sessionId} ${name}`

type Known = Pick<DateSession, 'events'>

export const newEvents = (now: Known, before: Known): readonly DateEvent[] =>
  now.events.filter(({ id }) => !before.events.some((event) => event.id === id))

/** Returns the events since the entry was sent, or none if that isn't known. */
export function eventsSince({ details }: Pick<OutboxEntry, 'details'>, { events }: Known): readonly DateEvent[] {
  const last = events.findIndex(({ id }) => id === details.last)
  return last < 0 ? [] : events.slice(last + 1)
}

/**
 * Returns the entries without a clear answer that have arrived, because the date contains them. They can be from an
 * earlier visit.
 */
export const findArrived = (entries: readonly OutboxEntry[], sessionId: string, date: Known): readonly OutboxEntry[] =>
  entries.filter((entry) => {
    const { place, key, state } = entry
    if (state === 'sending' || state === 'refused' || !place.startsWith(`${sessionId} `)) return false
    const isLine = place === placeOf(sessionId, 'line')
    return eventsSince(entry, date).some(({ userContent }) => !isLine || userContent === key)
  })
