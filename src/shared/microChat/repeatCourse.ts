import { textOf } from '@/core/json'
import { isUnderWay, type OutboxEntry, patienceAt } from '@/shared/outbox'

/*
 * What happens to a message of the messenger whose answer doesn't come:
 *
 *   10 s   the outbox begins to ask whether it has been answered (`lookUp` in roads.ts)
 *   40 s   people may write on. The request goes out once more under its id: beside the line that hangs (`askPatiently`),
 *          or by `nextRepeat` when that has broken
 *   240 s  no reply takes so long: the words go back to the user (`findUnfinished` in requestProgress.ts)
 *
 * Under its id a message is neither said nor paid twice. One that was refused while the answer got lost looks like one that
 * is still being answered: sent once more it brings the outcome.
 */

/** Then an answer that is lost again and again has to be found in another way. */
const MOST_REPEATS = 3

/** What was said without a network longer ago than this may no longer be meant: then the user decides. */
const STILL_MEANT_MS = 3_600_000

/** By id, how often a message has gone out again by itself; 0 when only the network was to blame. */
export type Repeats = ReadonlyMap<string, number>

export interface RepeatMoment {
  readonly now: number
  readonly isOffline: boolean
  /** When the network came back last. */
  readonly networkSince: number
  readonly repeats: Repeats
  /** The ids whose requests run in this tab. */
  readonly running: ReadonlySet<string>
}

export const mayRepeat = (repeats: Repeats, id: string): boolean => (repeats.get(id) ?? 0) < MOST_REPEATS

export const addRepeat = (repeats: Repeats, id: string, count = 1): Repeats =>
  new Map(repeats).set(id, (repeats.get(id) ?? 0) + count)

/** Its entry has all that is needed: a picture's address isn't kept, and coins wait for the user. */
const isWhole = ({ details, isHidden }: OutboxEntry) =>
  ['TEXT', 'STICKER'].includes(textOf(details.messageType)) && !isHidden

/**
 * The phone had no network, or lost it before the answer came: the message goes out when there is one. Answers for how many
 * milliseconds that still holds.
 */
export function networkWaitLeft(entry: OutboxEntry, { now, repeats }: Pick<RepeatMoment, 'now' | 'repeats'>): number {
  const isWaiting =
    entry.state === 'undelivered' && entry.isOffline === true && isWhole(entry) && mayRepeat(repeats, entry.id)
  // the phone's clock may have been set back
  return isWaiting ? Math.min(Math.max(entry.at + STILL_MEANT_MS - now, 0), STILL_MEANT_MS) : 0
}

/** What a message means for those that were said after it. */
type Standing =
  /** Its request runs: nothing goes out beside it. */
  | 'on line'
  /** Its author still waits for the answer: nothing overtakes it. */
  | 'awaited'
  /** It is due, as there was no network, or the connection broke with the network. */
  | 'cut off'
  /** It is due, as nobody would hear its answer any more. */
  | 'lost'
  /** It holds up nobody. */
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
 * Which message of one conversation goes out again now, and how the counts stand then. One goes after the other, in the
 * order in which they were said.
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
  // its author waits anew, and the next one with it
  const entry = { ...first.entry, at: moment.now }
  return { entry, repeats: addRepeat(moment.repeats, entry.id, standing === 'lost' ? 1 : 0) }
}
