import { askPatiently, type Finding, type OutboxEntry } from '@/shared/outbox'
import type { Exchange } from './api'
import { awaitsNetwork, isRepeated, mayRepeat } from './repeats'

/** The longest time in which the service writes its replies. */
const LONGEST_WORK_MS = 240_000

/** The ids of requests that broke off before the service had received them completely. */
const undelivered = new Set<string>()

/** Whether the reply takes too long. This counts from the newest try; the first one may be hours ago. */
export const isOverdue = ({ at }: OutboxEntry): boolean => Date.now() - at > LONGEST_WORK_MS

/**
 * What a message without an answer means. The service only knows complete turns, so until the time is over it counts as
 * working. Messages that wait for the network are sent again in any case.
 */
export const findUnfinished = (entry: OutboxEntry): Finding =>
  entry.hasNeverLeft || undelivered.has(entry.id) || isOverdue(entry) || awaitsNetwork(entry) ? 'absent' : 'working'

/** Notes whether the service has received the whole request, for `findUnfinished`. */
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

/** The same for requests whose answer takes long. They are sent again if the connection hangs. */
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
