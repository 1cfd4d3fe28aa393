import { session } from '@/core/session'
import { isRefusal, type OutboxDraft, type OutboxEntry, outboxFor } from '@/shared/outbox'

const isUnclear = (failure: unknown) => failure !== undefined && !isRefusal(failure)

/** An answer that costs energy. It is kept even if no page is open when it arrives. */
export interface PaidAnswer<T> {
  readonly draft: OutboxDraft
  readonly answer: Promise<T>
  /** Call this after showing the answer or the failure. Until then, the next opening of the chat finds it. */
  take(): Promise<void>
}

/**
 * Keeps paid answers that aren't messages until a page has shown them. If the user has left the chat, its next opening
 * finds them. After a restart they are requested again with the same id, which costs nothing.
 */
export function paidAnswersFor<T>(kind: string, fetch: (entry: OutboxEntry) => Promise<T>) {
  const outbox = outboxFor(kind)
  type Asked = PaidAnswer<T> & { failure?: unknown }
  let open: readonly Asked[] = []
  session.onUserChange(() => {
    open = []
  })

  const isSame = (a: OutboxDraft, b: OutboxDraft) => a.place === b.place && a.key === b.key

  /** `isHere` recognizes the place under all its names: it has another one while its archive isn't known. */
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
    // there may be no page that handles the error
    answer.catch(() => {})
    open = [...open.filter((other) => other !== known), asked]
    return asked
  }

  return {
    outbox,
    ask,
    /**
     * Returns a request from here whose answer was never shown: still running, answered meanwhile, or lost. A lost one
     * is sent again.
     */
    findUnseen(isHere: (place: string) => boolean, key?: string): PaidAnswer<T> | undefined {
      const fits = (draft: OutboxDraft) => isHere(draft.place) && (key === undefined || draft.key === key)
      // drop lost ones whose result was found in another way: sending them again would be paid twice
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
