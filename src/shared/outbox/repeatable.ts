import { hasCode, newRequestId } from '@/core/api'
import { changeSurely, failUnclear } from './changeSurely'
import { type Attempt, advanceAttempt, isTravelling, type OpenRequest } from './openRequest'
import { isRefusal } from './refusals'
import { forSameUser } from './sameUser'

type Send<T> = (requestId: string) => Promise<T>

/** Answers what was made, as the lost answer would have said; nothing when it isn't there. */
type Look<T> = () => Promise<T | false | undefined>

interface Making<T> extends Attempt {
  readonly send: Send<T>
  /** That of the first try: it knows what was there before. */
  readonly look?: Look<T> | undefined
  /** The first try was made before a restart. */
  readonly isResumed?: boolean | undefined
  /** It is there, and is being changed into something else. */
  readonly made?: { readonly value: T } | undefined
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
  let open: Making<T> | undefined
  let running: { readonly key: string; readonly end: Promise<T> } | undefined

  const close = ({ id }: OpenRequest) => {
    // something else may have gone out meanwhile, and is in doubt itself
    if (open?.id === id) open = undefined
  }

  /** Goes out, for the first time or again. A failure decides whether it stays open. */
  async function send(making: Making<T>, request: () => Promise<T>): Promise<T> {
    open = making
    try {
      return await request()
    } catch (error) {
      if (open === making) open = advanceAttempt(making, { what: 'failed', error }, Date.now())
      throw error
    }
  }

  /** A question that fails is no "no": nothing goes out again before there is an answer. */
  async function findMade(making: Making<T>): Promise<T | undefined> {
    for (;;) {
      const made = await making.look?.().catch(failUnclear)
      if (made || !making.look || !isTravelling(making, Date.now())) return made || undefined
      await new Promise((done) => setTimeout(done, ASK_AGAIN_MS))
    }
  }

  async function make(key: string, newSend: Send<T>, newLook?: Look<T>): Promise<T> {
    const last = open?.key === key ? open : undefined
    const found = last && (await forSameUser(findMade(last)))
    if (found) {
      close(last)
      return found
    }
    const again = last && advanceAttempt(last, { what: 'again' }, Date.now())
    const { look = newLook, ...rest } = again ?? { key, id: newRequestId(), at: Date.now(), state: 'sent' }
    const now: Making<T> = { ...rest, send: newSend, look, made: undefined }
    const request = () => newSend(now.id)
    const made = await send(now, () => (look ? changeSurely(request, look) : request()))
    close(now)
    return made
  }

  /** Where it can't be looked up, the same request once more tells what came of the first. */
  async function findOut(last: Making<T>): Promise<{ readonly value: T } | undefined> {
    try {
      if (running?.key === last.key) return { value: await running.end }
      const again = last.look ? undefined : advanceAttempt(last, { what: 'again' }, Date.now())
      if (again) return { value: await send(again, () => again.send(again.id)) }
    } catch (error) {
      if (!isRefusal(error) || open?.id === last.id) throw error
      return undefined
    }
    const value = await findMade(last)
    return value && { value }
  }

  return {
    /** Whoever has left meanwhile, and asks for the same thing once more, waits for the first answer. */
    async run(key: string, newSend: Send<T>, look?: Look<T>): Promise<T> {
      if (running?.key === key) return running.end
      const now = { key, end: make(key, newSend, look) }
      running = now
      try {
        return await now.end
      } finally {
        if (running === now) running = undefined
      }
    },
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
      try {
        const isFree = last.made || !last.isResumed || (await forSameUser(isAsSent(made.value, last)))
        // from here on it differs by the change, also when nobody hears of that
        open = { ...last, made }
        const changed = isFree ? await forSameUser(change(made.value)) : undefined
        close(last)
        return changed
      } catch (error) {
        if (!hasCode(error, 404)) throw error
        // deleted elsewhere meanwhile
        close(last)
        return undefined
      }
    },
    findOpen: (): OpenRequest | undefined => open && { key: open.key, id: open.id, at: open.at },
    /** After a restart, with what `findOpen` had told. */
    resume({ key, id, at }: OpenRequest, send: Send<T>, look?: Look<T>) {
      open = { key, id, at, state: 'late', isResumed: true, send, look }
    },
    /** Its author has given it up: what is written from now on is something else. */
    forget() {
      open = undefined
    },
  }
}
