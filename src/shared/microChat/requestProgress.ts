import { textOf } from '@/core/json'
import { isOffline, onNetworkReturn } from '@/platform/network'
import { askPatiently, type Finding, isRunning, type OutboxEntry, patienceLeft } from '@/shared/outbox'
import type { Exchange } from './api'

/*
 * What happens to a message of the messenger whose answer doesn't come:
 *
 *   10 s   the outbox begins to ask whether it has been answered (`lookUp` in roads.ts)
 *   40 s   people may write on. The request goes out once more under its id: beside the line that hangs (`askPatiently`),
 *          or by the open chat when that has broken (`takeDueRepeats`)
 *   240 s  no reply takes so long: the words go back to the user (`findUnfinished`)
 *
 * What is said while the phone has no network goes out by itself when there is one (`awaitsNetwork`), and so does what broke
 * with the network.
 */

/** So long the service may write replies. */
const LONGEST_WORK_MS = 240_000

/** What was said without a network longer ago than this may no longer be meant: then the user decides. */
const STILL_MEANT_MS = 3_600_000

/** Then an answer that is lost again and again has to be found in another way. */
const MOST_REPEATS = 3

/** What was sent before that and broke needn't wait until its patience ends. */
let networkSince = 0
onNetworkReturn(() => {
  networkSince = Date.now()
})

/** Requests that broke before the service had them whole. */
const undelivered = new Set<string>()
/** What went out again by itself, and how often: one of the earlier tries may have arrived. */
const repeats = new Map<string, number>()

export const isRepeated = ({ id }: OutboxEntry): boolean => repeats.has(id)
/** Said in a conversation that has ended since: in the next one it would be out of place. */
export const forbidRepeats = ({ id }: OutboxEntry) => void repeats.set(id, MOST_REPEATS)
/** It belongs to the user again. Answers whether it had gone out by itself. */
export const endRepeats = ({ id }: OutboxEntry): boolean => repeats.delete(id)

/** Counted from the newest try: `details` tell of the first one, which may be hours ago. */
export const isOver = ({ at }: OutboxEntry): boolean => Date.now() - at > LONGEST_WORK_MS

/**
 * The service speaks of a turn only when that is complete: until then nobody but the clock can tell that it is at work. What
 * waits for the network goes out under its id, whatever has become of it.
 */
export const findUnfinished = (entry: OutboxEntry): Finding =>
  undelivered.has(entry.id) || isOver(entry) || awaitsNetwork(entry) ? 'absent' : 'working'

const mayRepeat = (id: string) => (repeats.get(id) ?? 0) < MOST_REPEATS

/** It goes out again by itself. Answers whether it may. */
export function countRepeat({ id }: OutboxEntry): boolean {
  const isPossible = mayRepeat(id)
  if (isPossible) repeats.set(id, (repeats.get(id) ?? 0) + 1)
  return isPossible
}

/** Notes how far a request has come: whoever is asked about it later needs to know. */
export async function followDelivery<T>(
  id: string,
  exchange: Exchange,
  request: (exchange: Exchange) => Promise<T>,
): Promise<T> {
  let isDelivered = false
  undelivered.delete(id)
  const onDelivered = () => {
    isDelivered = true
    exchange.onDelivered()
  }
  try {
    return await request({ ...exchange, onDelivered })
  } catch (error) {
    if (!isDelivered && !repeats.has(id)) undelivered.add(id)
    throw error
  }
}

/** The same for what the service answers when the agent has: one that hangs is asked again. */
export const followRequest = <T>(
  id: string,
  exchange: Exchange,
  request: (exchange: Exchange) => Promise<T>,
): Promise<T> =>
  followDelivery(id, exchange, (line) =>
    askPatiently(
      id,
      line.signal,
      (signal) => request({ ...line, signal }),
      () => mayRepeat(id),
    ),
  )

/** Its entry has all that is needed: a picture's address isn't kept, and coins wait for the user. */
const isWhole = ({ details, isHidden }: OutboxEntry) =>
  ['TEXT', 'STICKER'].includes(textOf(details.messageType)) && !isHidden

/** The phone had no network, or lost it before the answer came. */
export const awaitsNetwork = (entry: OutboxEntry): boolean =>
  entry.state === 'undelivered' &&
  entry.isOffline === true &&
  isWhole(entry) &&
  mayRepeat(entry.id) &&
  Date.now() - entry.at < STILL_MEANT_MS

const timeOf = ({ details }: OutboxEntry) => Number(details.sentAt)

/**
 * A message that was refused while the answer got lost looks like one that is still being answered. Sent once more under
 * its id it brings the outcome, and is neither said nor paid twice. One goes after the other, as they were said. Answers
 * what is due of one conversation, and counts it, unless it was the network's fault.
 */
export function takeDueRepeat(entries: readonly OutboxEntry[]): OutboxEntry | undefined {
  if (isOffline()) return undefined
  const isBroken = (entry: OutboxEntry) => entry.state === 'doubtful' && !isRunning(entry) && isWhole(entry)
  const isCutOff = (entry: OutboxEntry) => awaitsNetwork(entry) || (isBroken(entry) && entry.at < networkSince)
  const isDue = (entry: OutboxEntry) =>
    mayRepeat(entry.id) && (isCutOff(entry) || (isBroken(entry) && patienceLeft(entry) === 0))
  const isAwaited = (entry: OutboxEntry) =>
    (entry.state === 'sending' || entry.state === 'doubtful') && !isDue(entry) && patienceLeft(entry) > 0
  const isOnLine = (entry: OutboxEntry) => isAwaited(entry) && (entry.state === 'sending' || isRunning(entry))
  const next = [...entries]
    .sort((one, other) => timeOf(one) - timeOf(other))
    .find((entry) => isDue(entry) || isAwaited(entry))
  if (!next || !isDue(next) || entries.some(isOnLine)) return undefined
  repeats.set(next.id, (repeats.get(next.id) ?? 0) + (isCutOff(next) ? 0 : 1))
  return next
}
