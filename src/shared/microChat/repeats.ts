import { isOffline, onNetworkReturn } from '@/platform/network'
import { isRunning, type OutboxEntry } from '@/shared/outbox'
import * as course from './repeatCourse'

/* Counts how often messages were repeated automatically. `repeatCourse.ts` decides when that happens. */

let repeats: course.Repeats = new Map()
let networkSince = 0
onNetworkReturn(() => {
  networkSince = Date.now()
})

/** Whether it was sent more than once, so that an earlier try may have arrived. */
export const isRepeated = ({ id }: Pick<OutboxEntry, 'id'>): boolean => repeats.has(id)

export const mayRepeat = (id: string): boolean => course.mayRepeat(repeats, id)

export const networkWaitLeft = (entry: OutboxEntry): number =>
  course.networkWaitLeft(entry, { now: Date.now(), repeats })

export const awaitsNetwork = (entry: OutboxEntry): boolean => networkWaitLeft(entry) > 0

/** Returns the message of a conversation that must be sent again. The caller sends it. */
export function takeDueRepeat(entries: readonly OutboxEntry[]): OutboxEntry | undefined {
  const running = new Set(entries.filter(isRunning).map(({ id }) => id))
  const due = course.nextRepeat(entries, { now: Date.now(), isOffline: isOffline(), networkSince, repeats, running })
  repeats = due?.repeats ?? repeats
  return due?.entry
}

/** Counts a repeat of something that only its page can send again, such as a picture. Returns false after too many. */
export function countRepeat({ id }: OutboxEntry): boolean {
  const isPossible = mayRepeat(id)
  if (isPossible) repeats = course.addRepeat(repeats, id)
  return isPossible
}

/** For messages of a conversation that was cleared or replaced: they must not appear in the next one. */
export function forbidRepeats({ id }: OutboxEntry) {
  repeats = course.addRepeat(repeats, id, Number.POSITIVE_INFINITY)
}

/** Ends the count when the text is given back. Returns whether it was sent automatically before. */
export function endRepeats({ id }: OutboxEntry): boolean {
  const others = new Map(repeats)
  const wasRepeated = others.delete(id)
  repeats = others
  return wasRepeated
}
