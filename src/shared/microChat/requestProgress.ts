import { askPatiently, type Finding, type OutboxEntry } from '@/shared/outbox'
import type { Exchange } from './api'
import { awaitsNetwork, isRepeated, mayRepeat } from './repeats'

/** So long the service may write replies. */
const LONGEST_WORK_MS = 240_000

/** Requests that broke before the service had them whole. */
const undelivered = new Set<string>()

/** No reply takes so long. Counted from the newest try: `details` tell of the first one, which may be hours ago. */
export const isOverdue = ({ at }: OutboxEntry): boolean => Date.now() - at > LONGEST_WORK_MS

/**
 * The service speaks of a turn only when that is complete: until then nobody but the clock can tell that it is at work. What
 * waits for the network goes out under its id, whatever has become of it.
 */
export const findUnfinished = (entry: OutboxEntry): Finding =>
  entry.hasNeverLeft || undelivered.has(entry.id) || isOverdue(entry) || awaitsNetwork(entry) ? 'absent' : 'working'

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
    if (!isDelivered && !isRepeated({ id })) undelivered.add(id)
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
