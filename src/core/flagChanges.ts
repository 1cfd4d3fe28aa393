import { stateHolder, useHolder, type Watchable } from './holders'

interface FlagChange {
  readonly on: boolean
  /** The service hasn't answered yet. */
  readonly busy: boolean
  /** When the service confirmed it, as a number that only rises. */
  readonly settledAt: number
  /** The device has kept it since an earlier start. It may have changed. */
  readonly isRemembered?: boolean
}

export interface FlagChanges {
  readonly state: Watchable<ReadonlyMap<string, FlagChange>>
  /**
   * Shows the change at once. Returns false while an earlier change of the same item is still open. When the service
   * refuses it, this item goes back to what it was, and the error is thrown.
   */
  change(id: string, on: boolean): Promise<boolean>
  /** For changes that need no request. */
  mark(id: string, on: boolean): void
  /** What an earlier start has kept, shown until the service says how it is. */
  remember(id: string, on: boolean): void
  /**
   * Wraps a request for records that contain the flag, and takes over what they say. A change that was made after the
   * request began is newer and stays.
   */
  renewedBy<T>(load: () => Promise<T>, flagsOf: (answer: T) => Iterable<readonly [id: string, on: boolean]>): Promise<T>
}

/**
 * What the user has followed or liked, from the newest record or the last tap. All screens read it here, so that a
 * person or an agent looks the same everywhere. Use it inside `perUser`.
 */
export function flagChanges(
  /** `isRemembered`: what the user has changed was only remembered. */
  send: (id: string, on: boolean, isRemembered: boolean) => Promise<unknown>,
): FlagChanges {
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
    remember(id, on) {
      if (!state.get().has(id)) put(id, { on, busy: false, settledAt: 0, isRemembered: true })
    },

    async change(id, on) {
      const before = state.get().get(id)
      if (before?.busy) return false
      put(id, { on, busy: true, settledAt: 0 })
      try {
        await send(id, on, before?.isRemembered === true)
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

/** The current flag. The record that a screen shows may be older. */
export function useFlag(changes: FlagChanges, id: string, recorded: boolean): { on: boolean; busy: boolean } {
  const change = useHolder(changes.state, (all) => all.get(id))
  return { on: change?.on ?? recorded, busy: change?.busy ?? false }
}

/** The record's count, corrected by the user's own change since then. */
export function countWithFlag(count: number, recorded: boolean, on: boolean): number {
  return on === recorded ? count : Math.max(0, count + (on ? 1 : -1))
}
