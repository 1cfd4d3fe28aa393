import { stateHolder, useHolder, type Watchable } from './holders'

interface FlagChange {
  readonly on: boolean
  /** The service hasn't answered yet. */
  readonly busy: boolean
  /** When it was settled, as a number that only rises. */
  readonly settledAt: number
}

export interface FlagChanges {
  readonly state: Watchable<ReadonlyMap<string, FlagChange>>
  /**
   * Shows the change at once. False when another one of the same thing is still on its way; throws when the service
   * refuses it, with this thing, and it alone, as before.
   */
  change(id: string, on: boolean): Promise<boolean>
  /** For what changes by itself. */
  mark(id: string, on: boolean): void
  /**
   * Around a request for records that carry the flag: what they say is newer than what was settled before it, also for
   * the older records of other pages, and older than what was tapped since.
   */
  renewedBy<T>(load: () => Promise<T>, flagsOf: (answer: T) => Iterable<readonly [id: string, on: boolean]>): Promise<T>
}

/**
 * What the user has switched on (followed, liked), as far as it is known: from the newest record or the last tap. One
 * place for all screens, so that a person or an agent reads the same wherever it stands. Belongs into `perUser`.
 */
export function flagChanges(send: (id: string, on: boolean) => Promise<unknown>): FlagChanges {
  const state = stateHolder<ReadonlyMap<string, FlagChange>>(new Map())
  let events = 0

  function put(id: string, change: FlagChange | undefined) {
    const next = new Map(state.get())
    if (change) next.set(id, change)
    else next.delete(id)
    state.set(next)
  }
  const mark = (id: string, on: boolean) => put(id, { on, busy: false, settledAt: ++events })

  return {
    state,
    mark,

    async change(id, on) {
      const before = state.get().get(id)
      if (before?.busy) return false
      put(id, { on, busy: true, settledAt: 0 })
      try {
        await send(id, on)
        mark(id, on)
      } catch (error) {
        put(id, before)
        throw error
      }
      return true
    },

    async renewedBy(load, flagsOf) {
      const askedAt = ++events
      const answer = await load()
      const next = new Map(state.get())
      for (const [id, on] of flagsOf(answer)) {
        const known = next.get(id)
        if (!known || (!known.busy && known.settledAt < askedAt)) next.set(id, { on, busy: false, settledAt: askedAt })
      }
      state.set(next)
      return answer
    },
  }
}

/** How a flag stands: a record may be older than what is known. */
export function useFlag(changes: FlagChanges, id: string, recorded: boolean): { on: boolean; busy: boolean } {
  const change = useHolder(changes.state, (all) => all.get(id))
  return { on: change?.on ?? recorded, busy: change?.busy ?? false }
}

/** What a record counts, with the user's own change since then. */
export function countWithFlag(count: number, recorded: boolean, on: boolean): number {
  return on === recorded ? count : Math.max(0, count + (on ? 1 : -1))
}
