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
   * Around a request for records that carry the flag: they are newer than what was settled before it, and older than
   * what was tapped since.
   */
  renewedBy<T>(load: () => Promise<T>, idsOf: (answer: T) => readonly string[]): Promise<T>
}

/**
 * What the user has switched on and off (followed, liked) since the shown records were asked for. One place for all
 * screens, so that a person or an agent reads the same wherever it stands. Belongs into `perUser`.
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

    async renewedBy(load, idsOf) {
      const askedAt = ++events
      const answer = await load()
      const isOld = (id: string) => {
        const change = state.get().get(id)
        return change !== undefined && !change.busy && change.settledAt < askedAt
      }
      for (const id of idsOf(answer)) if (isOld(id)) put(id, undefined)
      return answer
    },
  }
}

/** How a flag stands, going by a record and by what was tapped since. */
export function useFlag(changes: FlagChanges, id: string, recorded: boolean): { on: boolean; busy: boolean } {
  const change = useHolder(changes.state, (all) => all.get(id))
  return { on: change?.on ?? recorded, busy: change?.busy ?? false }
}

/** What a record counts, with the user's own change since. */
export function countWithFlag(count: number, recorded: boolean, on: boolean): number {
  return on === recorded ? count : Math.max(0, count + (on ? 1 : -1))
}
