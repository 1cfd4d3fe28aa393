import { ApiException, hasCode, isFailureTold, UnclearAnswerError } from '@/core/api'
import { isGone } from '@/core/refusals'
import { session } from '@/core/session'
import { isRefusal, isTurnedAway } from './refusals'

/** Nobody knows whether it was done. An answer that came, but says nothing, has words of its own; a lost one hasn't. */
export function failUnclear(error: unknown, text = '没有收到结果，请检查网络'): never {
  if (error instanceof UnclearAnswerError) throw error
  const cause = error instanceof ApiException ? error.cause : error
  throw new UnclearAnswerError(text, undefined, undefined, cause)
}

/** `findOut` begins when the answer was lost. */
async function sendThen<T, F>(send: () => Promise<T>, findOut: (error: unknown) => Promise<F>): Promise<T | F> {
  const user = session.generation()
  try {
    return await send()
  } catch (error) {
    // what was given up here, or belongs to somebody who has signed out since, is not asked about
    if (isRefusal(error) || isFailureTold(error) || user !== session.generation()) throw error
    return findOut(error)
  }
}

/**
 * For whatever changes something. Its answer can get lost, and then it may have been done all the same: `look` finds out
 * before anybody says that it failed. It answers what the lost answer would have said, or just `true`; nothing or
 * `false` when it wasn't done. When it can't tell either, this fails with an `UnclearAnswerError`, whose words say so.
 */
export const changeSurely = <T, F = T>(
  send: () => Promise<T>,
  look: () => Promise<F | false | undefined>,
): Promise<T | F> =>
  sendThen(send, async (error) => {
    const found = await look().catch(() => failUnclear(error))
    if (found !== undefined && found !== false) return found
    // what a gateway has given up may still arrive: nobody is told that it failed
    if (hasCode(error, 504)) failUnclear(error)
    throw error
  })

/**
 * For what may be done twice without harm, such as setting a value: it goes out once more, and that answer counts. What
 * can be looked up is looked for when the second try fails as well: the first may have worked, whatever is said to it.
 */
export const setSurely = <T>(send: () => Promise<T>, look?: () => Promise<T | undefined>): Promise<T> =>
  sendThen(send, () =>
    send().catch(async (failure) => {
      const found = await look?.().catch(() => undefined)
      if (found !== undefined) return found
      if (isRefusal(failure) && !isTurnedAway(failure)) throw failure
      return failUnclear(failure)
    }),
  )

/**
 * For deleting. Whoever hears that there is no such thing has what they wanted: it was deleted elsewhere, or by a first
 * try whose answer got lost.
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
