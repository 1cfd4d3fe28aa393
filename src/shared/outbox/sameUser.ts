import { RequestFailure } from '@/core/api'
import { session } from '@/core/session'

/** What waits may outlast its user's session: then nothing goes on from there, in the name of the next one. */
export async function forSameUser<R>(work: Promise<R>): Promise<R> {
  const user = session.generation()
  const result = await work
  if (user !== session.generation()) throw new RequestFailure('cancelled')
  return result
}
