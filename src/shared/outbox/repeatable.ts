import { newRequestId } from '@/core/api'
import { isRefusal } from './refusals'

interface Attempt<T> {
  readonly key: string
  readonly id: string
  /** Missing after a restart. */
  readonly send?: (requestId: string) => Promise<T>
}

/**
 * For what makes something new without costing anything. While nobody knows whether it was made, the same thing goes out
 * again under the same request id, and the service makes it once. `key` says what it is, such as the body.
 */
export function createRepeatable<T>() {
  /** Nobody knows what became of it. */
  let open: Attempt<T> | undefined

  async function run(key: string, send: (requestId: string) => Promise<T>): Promise<T> {
    const attempt = { key, id: open?.key === key ? open.id : newRequestId(), send }
    open = attempt
    try {
      const answer = await send(attempt.id)
      open = undefined
      return answer
    } catch (error) {
      if (isRefusal(error)) open = undefined
      throw error
    }
  }
  return {
    run,
    /**
     * Before something else is sent in its place: what was made of the last one, which is then changed instead of made a
     * second time. Nothing when there is no doubt. Fails while nobody knows.
     */
    async settle(key: string): Promise<T | undefined> {
      if (!open?.send || open.key === key) return undefined
      try {
        return await run(open.key, open.send)
      } catch (error) {
        if (isRefusal(error)) return undefined
        throw error
      }
    },
    /** For keeping over a restart: the id under which this very thing went out. */
    findOpenId: (key: string): string | undefined => (open?.key === key ? open.id : undefined),
    /** After a restart. */
    resume(key: string, id: string) {
      open = { key, id }
    },
  }
}
