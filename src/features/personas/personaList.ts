import { stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { showSnack, tellFailure } from '@/ui/feedback'
import { activatePersona, createPersona, deletePersona, listPersonas, updatePersona } from './api'
import { activeFirst, draftOf, type Persona, type PersonaDraft } from './persona'

/** In the place of an id, for the one that is being created. */
const NEW = '_new'

/** In our own words: the service's would not say which of the personas it was about. */
const tell = (error: unknown, text: string) => tellFailure(error, text, () => showSnack(text, { error: true }))

const firstState = {
  /** None until they have come once. */
  personas: undefined as readonly Persona[] | undefined,
  loading: false,
  failed: false,
  /** Whose change is running: one at a time. */
  busyPersonaId: undefined as string | undefined,
}

/**
 * The user's personas. A change goes on when its page is closed, tells how it ended, and is still there when the page
 * opens again.
 */
export function createPersonaList() {
  const state = stateHolder(firstState)
  /** Typed and not stored yet, by id: the editor goes on from there. */
  const drafts = new Map<string, PersonaDraft>()
  let newest = 0

  async function load(isQuiet: boolean) {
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

  const edit = (change: (personas: readonly Persona[]) => readonly Persona[]) =>
    state.set((now) => ({ ...now, personas: now.personas && change(now.personas) }))

  /** `run` answers what to tell the user. */
  async function change(id: string, failure: string, run: () => Promise<string>) {
    if (state.get().busyPersonaId !== undefined) return
    // A list that is on its way may know nothing of this change.
    newest++
    state.patch({ busyPersonaId: id, loading: false })
    let isSure = true
    try {
      showSnack(await run())
    } catch (error) {
      // The change may have been made although its answer was lost.
      isSure = false
      tell(error, failure)
    } finally {
      state.patch({ busyPersonaId: undefined })
    }
    if (!isSure || !state.get().personas) await load(true)
  }

  return {
    state,
    refresh: () => load(false),

    /** What the editor starts with. */
    draftFor: (persona?: Persona): PersonaDraft => drafts.get(persona?.id ?? NEW) ?? draftOf(persona),

    /** Called as the user types; without a draft the text is given up. */
    keepDraft(persona: Persona | undefined, draft?: PersonaDraft) {
      if (draft) drafts.set(persona?.id ?? NEW, draft)
      else drafts.delete(persona?.id ?? NEW)
    },

    save(draft: PersonaDraft, persona?: Persona): Promise<void> {
      const id = persona?.id ?? NEW
      drafts.set(id, draft)
      return change(id, persona ? '人设保存失败' : '人设新增失败', async () => {
        const saved = persona ? await updatePersona(persona.id, draft) : await createPersona(draft)
        drafts.delete(id)
        edit((all) => activeFirst(persona ? all.map((one) => (one.id === id ? saved : one)) : [...all, saved]))
        return persona ? '人设已保存' : '人设已新增'
      })
    },

    remove: ({ id }: Persona): Promise<void> =>
      change(id, '人设删除失败，请稍后重试', async () => {
        const personas = await deletePersona(id)
        drafts.delete(id)
        state.patch({ personas })
        return '人设已删除'
      }),

    /** Makes the persona the current one. It shows at once, and goes back when that fails. */
    async activate(persona: Persona) {
      if (persona.isActive || state.get().busyPersonaId !== undefined) return
      haptic()
      const before = state.get().personas?.find(({ isActive }) => isActive)?.id
      const markActive = (id: string | undefined) =>
        edit((all) => all.map((one) => (one.isActive === (one.id === id) ? one : { ...one, isActive: one.id === id })))
      markActive(persona.id)
      await change(persona.id, '人设切换失败，请稍后重试', async () => {
        try {
          const answered = await activatePersona(persona.id)
          const active = { ...(answered ?? persona), isActive: true }
          edit((all) => all.map((one) => (one.id === persona.id ? active : one)))
          return `已切换到“${active.title}”`
        } catch (error) {
          markActive(before)
          throw error
        }
      })
    },
  }
}

export type PersonaList = ReturnType<typeof createPersonaList>

/** The signed-in user's. */
export const personaList = perUser(createPersonaList)
