import { STILL_TRAVELLING } from './course'
import type { OutboxEntry } from './entry'
import { isGivenUp } from './refusals'
import { forSameUser } from './sameUser'

/** Whether its outcome is unknown: it is neither being sent nor refused. */
export const isLost = ({ state }: Pick<OutboxEntry, 'state'>): boolean => state !== 'sending' && state !== 'refused'

/**
 * Before something else is bought instead of these lost requests. They may still reach the service, and then both would
 * be paid. So if none of them is found, wait for this and look again before sending the other one. Fails if another
 * user has signed in.
 */
export async function awaitLanding(given: readonly Pick<OutboxEntry, 'at' | 'lostAt'>[]): Promise<void> {
  const left = Math.max(0, ...given.map(({ at, lostAt = at }) => lostAt + STILL_TRAVELLING - Date.now()))
  // if the clock was set back, `left` can be far too long
  if (left > 0) await forSameUser(new Promise((done) => setTimeout(done, Math.min(left, STILL_TRAVELLING))))
}

/**
 * For requests that would also affect what the user writes next, such as deleting the newest messages. If a gateway or
 * the app itself has given up, the request may still arrive, so this fails only when it no longer can.
 */
export async function failAfterLanding<T>(request: () => Promise<T>): Promise<T> {
  try {
    return await request()
  } catch (error) {
    if (isGivenUp(error)) await awaitLanding([{ at: Date.now() }])
    throw error
  }
}
