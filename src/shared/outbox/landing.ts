import { STILL_TRAVELLING } from './course'
import type { OutboxEntry } from './entry'
import { forSameUser } from './sameUser'

/** Whether nobody knows what became of it: it is neither on its way nor refused. */
export const isLost = ({ state }: Pick<OutboxEntry, 'state'>): boolean => state !== 'sending' && state !== 'refused'

/**
 * The same once more is a repeat, but something else in its place would be paid beside what is late. So whoever finds no
 * trace of these waits for this, looks again, and only then sends the other one. Fails when the user has changed: the next
 * one would pay.
 */
export async function awaitLanding(given: readonly Pick<OutboxEntry, 'at' | 'lostAt'>[]): Promise<void> {
  const left = Math.max(0, ...given.map(({ at, lostAt = at }) => lostAt + STILL_TRAVELLING - Date.now()))
  // a clock that was set back must not hold anybody up
  if (left > 0) await forSameUser(new Promise((done) => setTimeout(done, Math.min(left, STILL_TRAVELLING))))
}
