import { textOf } from '@/core/json'
import { isUnderWay, type OutboxEntry, patienceAt } from '@/shared/outbox'

/*
 * What happens if a message of the messenger gets no answer:
 *
 *   10 s   the outbox begins to ask the service whether it was answered (`lookUp` in roads.ts)
 *   40 s   users can continue writing. The request is sent again with the same id: by `askPatiently` if the connection
 *          hangs, by `nextRepeat` if it has broken
 *   240 s  no reply takes so long: the text goes back to the user (`findUnfinished` in requestProgress.ts)
 *
 * With the same id a message never appears twice and is never paid twice. If the answer got lost, a refused message
 * looks as if it was still being answered, so only the repeat shows that it was refused.
 */

/** If the answer gets lost again each time, it must be found in another way. */
const MOST_REPEATS = 3

/** A message that has waited for the network longer than this isn't sent by itself: it may no longer be wanted. */
const STILL_MEANT_MS = 3_600_000

/** How often each message was repeated automatically, by id; 0 if only the missing network was the reason. */
export type Repeats = ReadonlyMap<string, number>

export interface RepeatMoment {
  readonly now: number
  readonly isOffline: boolean
  /** When the network last returned. */
  readonly networkSince: number
  readonly repeats: Repeats
  /** The ids of requests that are running in this tab. */
  readonly running: ReadonlySet<string>
}

export const mayRepeat = (repeats: Repeats, id: string): boolean => (repeats.get(id) ?? 0) < MOST_REPEATS

export const addRepeat = (repeats: Repeats, id: string, count = 1): Repeats =>
  new Map(repeats).set(id, (repeats.get(id) ?? 0) + count)

/**
 * Whether it can be sent again from its entry alone. Pictures aren't stored there, and coins are never sent by
 * themselves.
 */
const isWhole = ({ details, isHidden }: OutboxEntry) =>
  ['TEXT', 'STICKER'].includes(textOf(details.messageType)) && !isHidden

/**
 * For a message that is sent by itself when the network returns: for how many milliseconds that is still possible. 0
 * for all others.
 */
export function networkWaitLeft(entry: OutboxEntry, { now, repeats }: Pick<RepeatMoment, 'now' | 'repeats'>): number {
  const isWaiting =
    entry.state === 'undelivered' && entry.isOffline === true && isWhole(entry) && mayRepeat(repeats, entry.id)
  // limited, because the clock may have been set back
  return isWaiting ? Math.min(Math.max(entry.at + STILL_MEANT_MS - now, 0), STILL_MEANT_MS) : 0
}

/** The state of a message, as far as it matters for the messages after it. */
type Standing =
  /** Its request is running, so no other is sent. */
  | 'on line'
  /** The user is still waiting for its answer, so no later message is sent before it. */
  | 'awaited'
  /** It must be sent again, because the network was missing. */
  | 'cut off'
  /** It must be sent again, because its answer can no longer arrive. */
  | 'lost'
  /** Later messages needn't wait for it. */
  | 'done'

function judge(entry: OutboxEntry, moment: RepeatMoment): Standing {
  const { now, networkSince, repeats, running } = moment
  if (networkWaitLeft(entry, moment) > 0) return 'cut off'
  if (!isUnderWay(entry)) return 'done'
  const isOnLine = entry.state === 'sending' || running.has(entry.id)
  const isAwaited = patienceAt(now, entry) > 0
  const isFree = !isOnLine && isWhole(entry) && mayRepeat(repeats, entry.id)
  if (isFree && entry.at < networkSince) return 'cut off'
  if (isFree && !isAwaited) return 'lost'
  if (!isAwaited) return 'done'
  return isOnLine ? 'on line' : 'awaited'
}

/**
 * Finds the message of a conversation that must be sent again now, and returns it with the new counts. They are sent
 * one after the other, in the order in which they were written.
 */
export function nextRepeat(
  entries: readonly OutboxEntry[],
  moment: RepeatMoment,
): { readonly entry: OutboxEntry; readonly repeats: Repeats } | undefined {
  if (moment.isOffline) return undefined
  const open = [...entries]
    .sort((one, other) => one.order - other.order)
    .map((entry) => ({ entry, standing: judge(entry, moment) }))
    .filter(({ standing }) => standing !== 'done')
  const [first] = open
  if (!first || first.standing === 'awaited' || open.some(({ standing }) => standing === 'on line')) return undefined
  const { standing } = first
  // from now on the user waits again, and so does the next message
  const entry = { ...first.entry, at: moment.now }
  return { entry, repeats: addRepeat(moment.repeats, entry.id, standing === 'lost' ? 1 : 0) }
}
