import { RequestFailure } from '@/core/api'
import { session } from '@/core/session'

/** Waits for `work`, and fails if another user has signed in meanwhile, so that nothing continues in their name. */
export async function forSameUser<R>(work: Promise<R>): Promise<R> {
  const user = session.generation()
  const result = await work
  if (user !== session.generation()) throw new RequestFailure('cancelled')
  return result
}
