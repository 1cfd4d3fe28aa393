import { ApiException, failureKindOf, isFailureTold, UnclearAnswerError } from '@/core/api'
import { isGone } from '@/core/refusals'
import { session } from '@/core/session'
import { isGivenUp, isRefusal, isTurnedAway } from './refusals'

/** Throws the error for an unknown outcome. An unclear answer has its own message; for a lost one `text` is used. */
export function failUnclear(error: unknown, text = '没有收到结果，请检查网络'): never {
  if (error instanceof UnclearAnswerError) throw error
  const cause = error instanceof ApiException ? error.cause : error
  throw new UnclearAnswerError(text, undefined, undefined, cause)
}

/**
 * Forms keep their user until the outcome is known, and a time-out has already taken 45 seconds. So after it the request
 * isn't repeated, and looking for its result must be short.
 */
const hasTakenLong = (error: unknown) => failureKindOf(error) === 'timeout'
const SHORT_LOOK_MS = 10_000

/** Calls `findOut` if the answer was lost. */
async function sendThen<T, F>(send: () => Promise<T>, findOut: (error: unknown) => Promise<F>): Promise<T | F> {
  const user = session.generation()
  try {
    return await send()
  } catch (error) {
    // don't ask if the app itself has given up, or if the user has signed out
    if (isRefusal(error) || isFailureTold(error) || user !== session.generation()) throw error
    return findOut(error)
  }
}

/**
 * For requests that change something. If the answer gets lost, the change may have been made all the same, so `look`
 * checks that before a failure is reported. It returns what the lost answer would have contained, or just `true`;
 * undefined or `false` if the change wasn't made. If `look` fails, too, this throws an `UnclearAnswerError` with the
 * text `unclear`.
 */
export const changeSurely = <T, F = T>(
  send: () => Promise<T>,
  look: () => Promise<F | false | undefined>,
  unclear?: string,
): Promise<T | F> =>
  sendThen(send, async (error) => {
    const tooLate = new Promise<never>((_, fail) => hasTakenLong(error) && setTimeout(fail, SHORT_LOOK_MS))
    const found = await Promise.race([look(), tooLate]).catch(() => failUnclear(error, unclear))
    if (found !== undefined && found !== false) return found
    // the request may still arrive, so don't say that it failed
    if (isGivenUp(error)) failUnclear(error, unclear)
    throw error
  })

/**
 * For requests that can be repeated without harm, such as setting a value. After a lost answer it is sent again, and
 * the second answer counts. If that fails, too, `look` checks whether the first try has worked.
 */
export const setSurely = <T>(send: () => Promise<T>, look?: () => Promise<T | undefined>): Promise<T> =>
  sendThen(send, (error) => {
    if (hasTakenLong(error)) failUnclear(error)
    return send().catch(async (failure) => {
      const found = await look?.().catch(() => undefined)
      if (found !== undefined) return found
      if (isRefusal(failure) && !isTurnedAway(failure)) throw failure
      return failUnclear(failure)
    })
  })

/**
 * For deleting. If the service says that the record doesn't exist, it counts as deleted: elsewhere, or by a first try
 * whose answer got lost.
 */
export function removeSurely(remove: (id: string) => Promise<unknown>): (id: string) => Promise<void> {
  async function attempt(id: string) {
    try {
      await remove(id)
    } catch (error) {
      if (!isGone(error)) throw error
    }
  }
  return (id) => setSurely(() => attempt(id))
}
