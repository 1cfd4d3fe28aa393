import { isOffline, onNetworkReturn } from '@/platform/network'
import { isRunning, type OutboxEntry } from '@/shared/outbox'
import * as course from './repeatCourse'

/* Which messages have gone out again by themselves. When one does, and what that means, is decided in `repeatCourse.ts`. */

let repeats: course.Repeats = new Map()
let networkSince = 0
onNetworkReturn(() => {
  networkSince = Date.now()
})

/** One of its earlier tries may have arrived. */
export const isRepeated = ({ id }: Pick<OutboxEntry, 'id'>): boolean => repeats.has(id)

export const mayRepeat = (id: string): boolean => course.mayRepeat(repeats, id)

export const networkWaitLeft = (entry: OutboxEntry): number =>
  course.networkWaitLeft(entry, { now: Date.now(), repeats })

export const awaitsNetwork = (entry: OutboxEntry): boolean => networkWaitLeft(entry) > 0

/** Answers what is due of one conversation: whoever asks sends it. */
export function takeDueRepeat(entries: readonly OutboxEntry[]): OutboxEntry | undefined {
  const running = new Set(entries.filter(isRunning).map(({ id }) => id))
  const due = course.nextRepeat(entries, { now: Date.now(), isOffline: isOffline(), networkSince, repeats, running })
  repeats = due?.repeats ?? repeats
  return due?.entry
}

/** For what only its sender can repeat, such as a picture. Answers whether it may go out again. */
export function countRepeat({ id }: OutboxEntry): boolean {
  const isPossible = mayRepeat(id)
  if (isPossible) repeats = course.addRepeat(repeats, id)
  return isPossible
}

/** Said in a conversation that has ended since: in the next one it would be out of place. */
export function forbidRepeats({ id }: OutboxEntry) {
  repeats = course.addRepeat(repeats, id, Number.POSITIVE_INFINITY)
}

/** It belongs to the user again. Answers whether it had gone out by itself. */
export function endRepeats({ id }: OutboxEntry): boolean {
  const others = new Map(repeats)
  const wasRepeated = others.delete(id)
  repeats = others
  return wasRepeated
}
