import { stateHolder, type Watchable } from '@/core/holders'
import { isRefusal, UnclearAnswerError } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { listPersonas } from './api'
import type { Persona } from './persona'

export interface PersonaRowsState {
  /** Undefined until they are loaded. */
  readonly personas?: readonly Persona[]
  readonly loading: boolean
  readonly failed: boolean
  /** The persona that is being changed. Only one at a time. */
  readonly busyPersonaId?: string
}

interface Change {
  readonly id: string
  readonly failure: string
  /** Returns the text to show to the user. */
  run(): Promise<string>
}

/** Replaces the service's text, which doesn't say which persona it is about. */
const tell = (error: unknown, text: string) =>
  tellFailure(error, text, (given) => showSnack(error instanceof UnclearAnswerError ? given : text, { error: true }))

/**
 * The user's personas as the service has them. A change continues when the page is closed, and its result is still
 * shown.
 */
export function createPersonaRows() {
  const state = stateHolder<PersonaRowsState>({ loading: false, failed: false })
  let newest = 0

  async function load(isQuiet = false) {
    if (state.get().busyPersonaId !== undefined) return
    const mine = ++newest
    state.patch({ loading: true })
    try {
      const personas = await listPersonas()
      if (mine === newest) state.patch({ personas, loading: false, failed: false })
    } catch (error) {
      if (mine !== newest) return
      if (state.get().personas && !isQuiet) tell(error, '人设加载失败')
      state.patch({ loading: false, failed: true })
    }
  }

  return {
    state: state as Watchable<PersonaRowsState>,
    load,
    find: (id: string): Persona | undefined => state.get().personas?.find((one) => one.id === id),

    /** Loads the list during a change, to see whether it was made. */
    async fetchAnew(): Promise<readonly Persona[]> {
      const personas = await listPersonas()
      state.patch({ personas })
      return personas
    },

    edit: (change: (personas: readonly Persona[]) => readonly Persona[]) =>
      state.set((now) => ({ ...now, personas: now.personas && change(now.personas) })),

    async change({ id, failure, run }: Change): Promise<void> {
      if (state.get().busyPersonaId !== undefined) return
      // a list that is still being loaded may not contain this change
      newest++
      state.patch({ busyPersonaId: id, loading: false })
      let isOld = false
      try {
        showSnack(await run())
      } catch (error) {
        tell(error, failure)
        isOld = isRefusal(error)
      }
      state.patch({ busyPersonaId: undefined })
      // after a refusal, the persona may no longer exist
      if (isOld || !state.get().personas) await load(true)
    },
  }
}
