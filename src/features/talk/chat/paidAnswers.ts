import { session } from '@/core/session'
import { isRefusal, type OutboxDraft, type OutboxEntry, outboxFor } from '@/shared/outbox'

const isUnclear = (failure: unknown) => failure !== undefined && !isRefusal(failure)

/** Something that was asked for and is paid for, whichever page is open when it comes. */
export interface PaidAnswer<T> {
  readonly draft: OutboxDraft
  readonly answer: Promise<T>
  /** To be called by the page that shows the answer, or tells the failure: until then the next opening finds it. */
  take(): Promise<void>
}

/**
 * Keeps what is paid for and belongs to no message until a page has shown it. Whoever has left the chat finds it at the
 * next opening; after a restart it is asked for once more under the same request id, which costs nothing.
 */
export function paidAnswersFor<T>(kind: string, fetch: (entry: OutboxEntry) => Promise<T>) {
  const outbox = outboxFor(kind)
  type Asked = PaidAnswer<T> & { failure?: unknown }
  let open: readonly Asked[] = []
  session.onUserChange(() => {
    open = []
  })

  const isSame = (a: OutboxDraft, b: OutboxDraft) => a.place === b.place && a.key === b.key

  /** `isHere` tells which places are the one meant: it has another name while its archive isn't known. */
  function ask(wanted: OutboxDraft, isHere = (place: string) => place === wanted.place): PaidAnswer<T> {
    const lost = outbox.state.get().find(({ key, place }) => key === wanted.key && isHere(place))
    const draft = { ...wanted, place: lost?.place ?? wanted.place }
    const known = open.find((asked) => isSame(asked.draft, draft))
    if (known && known.failure === undefined) return known
    let release = () => {}
    const isTaken = new Promise<void>((done) => {
      release = done
    })
    let end: Promise<void> = Promise.resolve()
    const answer = new Promise<T>((resolve, reject) => {
      end = outbox
        .send(draft, async (entry) => {
          resolve(await fetch(entry))
          await isTaken
        })
        .catch((error) => {
          asked.failure = error
          reject(error)
        })
    })
    const asked: Asked = {
      draft,
      answer,
      async take() {
        open = open.filter((other) => other !== asked)
        release()
        await end
      },
    }
    // nobody may be there to hear it
    answer.catch(() => {})
    open = [...open.filter((other) => other !== known), asked]
    return asked
  }

  return {
    outbox,
    ask,
    /** What was asked for here and never shown: it runs, has come meanwhile, or got lost while nobody looked. */
    findUnseen(isHere: (place: string) => boolean, key?: string): PaidAnswer<T> | undefined {
      const fits = (draft: OutboxDraft) => isHere(draft.place) && (key === undefined || draft.key === key)
      // what was found in another way since is no longer kept: asked for once more, it would be paid again
      open = open.filter(
        ({ draft, failure }) => !isUnclear(failure) || outbox.state.get().some((kept) => isSame(kept, draft)),
      )
      const known = open.findLast(({ draft }) => fits(draft))
      if (known) return isUnclear(known.failure) ? ask(known.draft) : known
      const unheard = outbox.state.get().findLast((entry) => entry.isUnheard && fits(entry))
      if (!unheard) return undefined
      const { place, text, at, details } = unheard
      return ask({ place, key: unheard.key, text, at, details })
    },
  }
}
