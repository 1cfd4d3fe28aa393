import { newRequestId } from '@/core/api'
import { isGone } from '@/core/refusals'
import { serviceTime } from '@/core/signing'
import { changeSurely, failUnclear } from './changeSurely'
import { type Attempt, advanceAttempt, isTravelling, type OpenRequest } from './openRequest'
import { isRefusal } from './refusals'
import { forSameUser } from './sameUser'

type Send<T> = (requestId: string) => Promise<T>

/** Returns what was made, as in the lost answer; undefined or `false` if it isn't there. */
type Look<T> = (sent: OpenRequest) => Promise<T | false | undefined>

/** Turns what was made into the new version, and returns that. */
type Change<T> = (made: T) => Promise<T | undefined>

interface Making<T> extends Attempt {
  readonly send: Send<T>
  /** The function of the first try, which knows what existed before it. */
  readonly look?: Look<T> | undefined
  /** The first try was made before a restart. */
  readonly isResumed?: boolean | undefined
  /** Set when it was found and is being changed into the new version. */
  readonly made?: { readonly value: T } | undefined
}

const ASK_AGAIN_MS = 2000

/**
 * For requests that make something new and cost nothing. After a lost answer, the same `key` (for example the body) is
 * sent again with the same request id, so that the service makes it only once.
 *
 * If the service may ignore the id, pass `look`: it finds what was made, after a lost answer and before each repeat.
 *
 * If users can continue writing after a lost answer, use `save` instead of `run`. Forms that are kept across restarts
 * store `findOpen()`. What was made before a restart may have been changed elsewhere: it is only changed again if
 * `isAsSent` returns true.
 */
export function createRepeatable<T>(isAsSent = async (_made: T, _sent: OpenRequest) => true) {
  /** The request without a clear answer. */
  let open: Making<T> | undefined
  let running: { readonly key: string; readonly end: Promise<T> } | undefined
  let tellChange = (): unknown => undefined

  const close = ({ id }: OpenRequest) => {
    // another request may be open by now
    if (open?.id === id) open = undefined
  }

  /** Sends it, for the first time or again. After a clear refusal it is no longer open. */
  async function send(making: Making<T>, request: () => Promise<T>): Promise<T> {
    open = making
    tellChange()
    try {
      return await request()
    } catch (error) {
      if (open === making) open = advanceAttempt(making, { what: 'failed', error }, Date.now())
      tellChange()
      throw error
    }
  }

  /** Fails if `look` does, so that nothing is sent again before the outcome is known. */
  async function findMade(making: Making<T>): Promise<T | undefined> {
    for (;;) {
      const made = await making.look?.(making).catch(failUnclear)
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
    const look = again?.look ?? newLook
    const now: Making<T> = {
      ...(again ?? { key, id: newRequestId(), at: Date.now(), since: serviceTime(), state: 'sent' }),
      send: newSend,
      look,
    }
    const request = () => newSend(now.id)
    const made = await send(now, () => (look ? changeSurely(request, () => look(now)) : request()))
    close(now)
    return made
  }

  /** Without `look`, sends the same request again to find out what it has made. */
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

  /** If the same thing is already being sent, this returns its answer. */
  async function run(key: string, newSend: Send<T>, look?: Look<T>): Promise<T> {
    if (running?.key === key) return running.end
    const now = { key, end: make(key, newSend, look) }
    running = now
    try {
      return await now.end
    } finally {
      if (running === now) running = undefined
    }
  }

  /**
   * Call this before sending something else instead. It finds what the last request has made, so that `change` can turn
   * that into the new version, and returns the result. Undefined if there is nothing to change; then make a new one.
   * Fails while the outcome is unknown, or if `change` fails: the next call continues from there.
   */
  async function settle(key: string, change: Change<T> = async (made) => made): Promise<T | undefined> {
    const last = open
    if (!last || (last.key === key && !last.made)) return undefined
    const made = last.made ?? (await forSameUser(findOut(last)))
    if (!made) return undefined
    try {
      const isFree = last.made || !last.isResumed || (await forSameUser(isAsSent(made.value, last)))
      // from now on it may be changed, even if the answer to `change` gets lost
      open = { ...last, made }
      const changed = isFree ? await forSameUser(change(made.value)) : undefined
      close(last)
      return changed
    } catch (error) {
      if (!isGone(error)) throw error
      // it was deleted elsewhere
      close(last)
      return undefined
    }
  }

  return {
    run,
    settle,
    /**
     * For forms: if the last request has made something after all, `change` turns that into the new version. If there is
     * nothing to change, or `change` returns undefined because it has deleted that, `send` makes a new one.
     */
    save: async (key: string, change: Change<T>, newSend: Send<T>, look?: Look<T>): Promise<T> =>
      (await settle(key, change)) ?? run(key, newSend, look),
    /** For forms that are kept across restarts: calls `keep` whenever they must store the result of `findOpen`. */
    onChange(keep: () => unknown) {
      tellChange = keep
    },
    findOpen: (): OpenRequest | undefined => open && { key: open.key, id: open.id, at: open.at, since: open.since },
    /** After a restart, with the stored result of `findOpen`. */
    resume({ key, id, at, since }: OpenRequest, send: Send<T>, look?: Look<T>) {
      open = { key, id, at, since, state: 'late', isResumed: true, send, look }
    },
    /** The user has discarded the form: the next text is something new. */
    forget() {
      open = undefined
    },
  }
}
