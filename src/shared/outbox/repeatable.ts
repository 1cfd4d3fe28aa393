import { hasCode, newRequestId } from '@/core/api'
import { changeSurely, failUnclear } from './changeSurely'
import { STILL_TRAVELLING } from './course'
import { isRefusal } from './refusals'
import { forSameUser } from './sameUser'

/** Answers what was made, as the lost answer would have said; nothing when it isn't there. */
type Look<T> = () => Promise<T | false | undefined>

/** What went out and has no clear answer yet, as a form keeps it beside its words. */
export interface OpenRequest {
  readonly key: string
  readonly id: string
  /** When, in milliseconds, or since when a gateway has given it up. */
  readonly at: number
}

interface Tried extends OpenRequest {
  /** It may still be on its way: a gateway has lost patience with the service, or the app has ended since. */
  readonly isLate?: boolean
  /** A repeat was. */
  readonly isRefused?: boolean | undefined
}

/** What is still open after a try has failed; nothing when it is clear that nothing was made. */
export function afterFailure<A extends Tried>(tried: A, error: unknown, isRepeat: boolean): A | undefined {
  if (hasCode(error, 504)) return { ...tried, at: Date.now(), isLate: true }
  if (!isRefusal(error)) return tried
  if (!isRepeat) return undefined
  // "too often" says nothing of what was sent before, and the first "no" to a repeat may not either
  if (hasCode(error, 429)) return tried
  return tried.isRefused ? undefined : { ...tried, isRefused: true }
}

interface Attempt<T> extends Tried {
  readonly send: (requestId: string) => Promise<T>
  /** That of the first try: it knows what was there before. */
  readonly look?: Look<T>
  /** The first try was made before a restart. */
  readonly isResumed?: boolean | undefined
  /** It is there, and is being changed into something else. */
  readonly made?: { readonly value: T }
}

const ASK_AGAIN_MS = 2000

/**
 * For what makes something new without costing anything. While nobody knows whether it was made, the same thing goes out
 * again under the same request id, and the service makes it once. `key` says what it is, such as the body.
 *
 * Where the service may not heed the id, `look` finds what was made: after a lost answer, and before each repeat.
 *
 * Whoever can write on after a lost answer calls `settle` first, and a form that outlives the app keeps `findOpen()`. What
 * was made before a restart may have been written on elsewhere since: where `isAsSent` denies it, that is left alone.
 */
export function createRepeatable<T>(isAsSent = async (_made: T, _sent: OpenRequest) => true) {
  /** Nobody knows what became of it. */
  let open: Attempt<T> | undefined
  let running: { readonly key: string; readonly end: Promise<T> } | undefined

  /** Something else may have gone out meanwhile, and is in doubt itself. */
  const close = (attempt: Attempt<T>) => {
    if (open === attempt) open = undefined
  }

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

  /** A question that fails is no "no": nothing goes out again before there is an answer. */
  async function findMade({ look, at, isLate }: Attempt<T>): Promise<T | undefined> {
    for (;;) {
      const made = await look?.().catch(failUnclear)
      // also when the phone's clock was put back since
      const isTravelling = isLate && Math.abs(Date.now() - at) <= STILL_TRAVELLING
      if (made || !look || !isTravelling) return made || undefined
      await new Promise((done) => setTimeout(done, ASK_AGAIN_MS))
    }
  }

  async function attempt(key: string, send: (requestId: string) => Promise<T>, newLook?: Look<T>): Promise<T> {
    const last = open?.key === key ? open : undefined
    const made = last && (await forSameUser(findMade(last)))
    if (made) {
      close(last)
      return made
    }
    const { id, look = newLook } = last ?? { id: newRequestId() }
    const { isRefused, isResumed } = last ?? {}
    const now: Attempt<T> = { key, id, at: Date.now(), send, look, isRefused, isResumed }
    open = now
    try {
      const answer = await (look ? changeSurely(() => send(id), look) : send(id))
      close(now)
      return answer
    } catch (error) {
      if (open === now) open = afterFailure(now, error, last !== undefined)
      throw error
    }
  }

  /** Where it can't be looked up, the same request once more tells what came of the first. */
  async function findOut(last: Attempt<T>): Promise<{ readonly value: T } | undefined> {
    try {
      if (running?.key === last.key) return { value: await running.end }
      if (!last.look) return { value: await last.send(last.id) }
    } catch (error) {
      if (open === last) open = afterFailure(last, error, true)
      if (!isRefusal(error) || open?.id === last.id) throw error
      return undefined
    }
    const value = await findMade(last)
    return value && { value }
  }

  return {
    run,
    /**
     * Before something else is sent in its place: answers what was made of the last one, to be changed instead of making a
     * second one. Nothing when there is none, or none any more. Fails while nobody knows, or when `change` does: then the
     * next try goes on there. Whoever keeps the answer in mind needs no `change`; one that answers nothing leaves it alone.
     */
    async settle(key: string, change = async (made: T): Promise<T | undefined> => made): Promise<T | undefined> {
      const last = open
      if (!last || (last.key === key && !last.made)) return undefined
      const made = last.made ?? (await forSameUser(findOut(last)))
      if (!made) return undefined
      let now = last
      try {
        const isFree = last.made || !last.isResumed || (await forSameUser(isAsSent(made.value, last)))
        // from here on it differs by the change, also when nobody hears of that
        open = now = { ...last, made }
        const changed = isFree ? await forSameUser(change(made.value)) : undefined
        close(now)
        return changed
      } catch (error) {
        if (!hasCode(error, 404)) throw error
        // deleted elsewhere meanwhile
        close(now)
        return undefined
      }
    },
    findOpen: (): OpenRequest | undefined => open && { key: open.key, id: open.id, at: open.at },
    /** After a restart, with what `findOpen` had told. */
    resume({ key, id, at }: OpenRequest, send: (requestId: string) => Promise<T>, look?: Look<T>) {
      open = { key, id, at, send, look, isLate: true, isResumed: true }
    },
    /** Its author has given it up: what is written from now on is something else. */
    forget() {
      open = undefined
    },
  }
}
