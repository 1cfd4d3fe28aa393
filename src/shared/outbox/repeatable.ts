import { newRequestId } from '@/core/api'
import { changeSurely, failUnclear } from './changeSurely'
import { isRefusal } from './refusals'

/** Answers what was made, as the lost answer would have said; nothing when it isn't there. */
type Look<T> = () => Promise<T | false | undefined>

interface Attempt<T> {
  readonly key: string
  readonly id: string
  /** Missing after a restart. */
  readonly send?: (requestId: string) => Promise<T>
  /** That of the first try: it knows what was there before. */
  readonly look?: Look<T>
}

/**
 * For what makes something new without costing anything. While nobody knows whether it was made, the same thing goes out
 * again under the same request id, and the service makes it once. `key` says what it is, such as the body.
 *
 * Where the service may not heed the id, `look` finds what was made: after a lost answer, and before each repeat.
 */
export function createRepeatable<T>() {
  /** Nobody knows what became of it. */
  let open: Attempt<T> | undefined
  let running: { readonly key: string; readonly end: Promise<T> } | undefined

  /** Whoever has left meanwhile, and asks for the same thing once more, waits for the first answer. */
  async function run(key: string, send: (requestId: string) => Promise<T>, newLook?: Look<T>): Promise<T> {
    if (running?.key === key) return running.end
    const now = { key, end: attempt(key, send, newLook) }
    running = now
    try {
      return await now.end
    } finally {
      if (running === now) running = undefined
    }
  }

  async function attempt(key: string, send: (requestId: string) => Promise<T>, newLook?: Look<T>): Promise<T> {
    const last = open?.key === key ? open : undefined
    const { id, look = newLook } = last ?? { id: newRequestId() }
    open = { key, id, send, look }
    // a question that fails is no "no": nothing goes out again before there is an answer
    const made = last && look && (await look().catch(failUnclear))
    if (made) {
      open = undefined
      return made
    }
    try {
      const answer = await (look ? changeSurely(() => send(id), look) : send(id))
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
