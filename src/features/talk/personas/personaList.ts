import { stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { createRepeatable, UnclearAnswerError } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { activatePersona, createPersona, deletePersona, listPersonas, updatePersona } from './api'
import { createKeptDrafts } from './keptDrafts'
import { activeFirst, draftOf, holdsDraft, type Persona, type PersonaDraft, readPersonaDraft } from './persona'

/** In the place of an id, for the one that is being created. */
const NEW = '_new'

/** In our own words: the service's would not say which of the personas it was about. */
const tell = (error: unknown, text: string) =>
  tellFailure(error, text, (given) => showSnack(error instanceof UnclearAnswerError ? given : text, { error: true }))

const firstState = {
  /** None until they have come once. */
  personas: undefined as readonly Persona[] | undefined,
  loading: false,
  failed: false,
  /** Whose change is running: one at a time. */
  busyPersonaId: undefined as string | undefined,
}

interface Change {
  readonly id: string
  readonly failure: string
  /** With the same key it is the same change once more. */
  readonly key: string
  /** Answers what to tell the user. */
  run(): Promise<string>
  /** The same when the list shows that the change was made; nothing when it wasn't. */
  find(personas: readonly Persona[]): string | undefined
}

/**
 * The user's personas. A change goes on when its page is closed, tells how it ended, and is still there when the page
 * opens again.
 */
export function createPersonaList() {
  const state = stateHolder(firstState)
  /** The editor goes on from there. */
  const drafts = createKeptDrafts('persona_drafts_v1', readPersonaDraft)
  const changes = createRepeatable<string>()
  let newest = 0
  /** Whether the list was asked for since the last change whose end nobody knows. */
  let isSure = false

  /** What the service has is no draft any more: written on, it would be stored twice. */
  function dropStoredDrafts(personas: readonly Persona[]) {
    isSure = true
    for (const [id, draft] of drafts.all())
      if (personas.some((one) => (id === NEW || one.id === id) && holdsDraft(one, draft))) drafts.set(id)
  }

  async function load(isQuiet: boolean) {
    if (state.get().busyPersonaId !== undefined) return
    const mine = ++newest
    state.patch({ loading: true })
    try {
      const personas = await listPersonas()
      if (mine !== newest) return
      dropStoredDrafts(personas)
      state.patch({ personas, loading: false, failed: false })
    } catch (error) {
      if (mine !== newest) return
      if (state.get().personas && !isQuiet) tell(error, '人设加载失败')
      state.patch({ loading: false, failed: true })
    }
  }

  const edit = (change: (personas: readonly Persona[]) => readonly Persona[]) =>
    state.set((now) => ({ ...now, personas: now.personas && change(now.personas) }))

  async function change({ id, failure, key, run, find }: Change) {
    if (state.get().busyPersonaId !== undefined) return
    // A list that is on its way may know nothing of this change.
    newest++
    state.patch({ busyPersonaId: id, loading: false })
    const look = async () => {
      isSure = false
      const personas = await listPersonas()
      const found = find(personas)
      dropStoredDrafts(personas)
      state.patch({ personas })
      return found
    }
    try {
      showSnack(await changes.run(`${id} ${key}`, run, look))
    } catch (error) {
      tell(error, failure)
    } finally {
      state.patch({ busyPersonaId: undefined })
    }
    if (!state.get().personas) await load(true)
  }

  return {
    state,
    refresh: () => load(false),
    /** Resolves when it is clear what the editor starts with. */
    async ready() {
      await drafts.ready()
      if (!isSure && drafts.all().length > 0) await load(true)
    },

    /** What the editor starts with. */
    draftFor: (persona?: Persona): PersonaDraft => drafts.get(persona?.id ?? NEW) ?? draftOf(persona),

    /** Called as the user types; without a draft the text is given up. */
    keepDraft: (persona: Persona | undefined, draft?: PersonaDraft) => drafts.set(persona?.id ?? NEW, draft),

    save(draft: PersonaDraft, persona?: Persona): Promise<void> {
      const id = persona?.id ?? NEW
      const known = new Set(state.get().personas?.map((one) => one.id))
      const settle = () => {
        drafts.set(id)
        return persona ? '人设已保存' : '人设已新增'
      }
      drafts.set(id, draft)
      return change({
        id,
        failure: persona ? '人设保存失败' : '人设新增失败',
        key: JSON.stringify(draft),
        async run() {
          const saved = persona ? await updatePersona(persona.id, draft) : await createPersona(draft)
          edit((all) => activeFirst(persona ? all.map((one) => (one.id === id ? saved : one)) : [...all, saved]))
          return settle()
        },
        find: (all) =>
          all.some((one) => (persona ? one.id === id : !known.has(one.id)) && holdsDraft(one, draft))
            ? settle()
            : undefined,
      })
    },

    remove: ({ id }: Persona): Promise<void> =>
      change({
        id,
        failure: '人设删除失败，请稍后重试',
        key: 'remove',
        async run() {
          const personas = await deletePersona(id)
          drafts.set(id)
          state.patch({ personas })
          return '人设已删除'
        },
        find: (all) => (all.some((one) => one.id === id) ? undefined : '人设已删除'),
      }),

    /** Makes the persona the current one. It shows at once, and goes back when that fails. */
    async activate(persona: Persona) {
      if (persona.isActive || state.get().busyPersonaId !== undefined) return
      haptic()
      const before = state.get().personas?.find(({ isActive }) => isActive)?.id
      const markActive = (id: string | undefined) =>
        edit((all) => all.map((one) => (one.isActive === (one.id === id) ? one : { ...one, isActive: one.id === id })))
      const done = ({ title }: Persona) => `已切换到“${title}”`
      markActive(persona.id)
      await change({
        id: persona.id,
        failure: '人设切换失败，请稍后重试',
        key: 'activate',
        async run() {
          try {
            const answered = await activatePersona(persona.id)
            const active = { ...(answered ?? persona), isActive: true }
            edit((all) => all.map((one) => (one.id === persona.id ? active : one)))
            return done(active)
          } catch (error) {
            markActive(before)
            throw error
          }
        },
        find(all) {
          const found = all.find((one) => one.id === persona.id && one.isActive)
          return found && done(found)
        },
      })
    },
  }
}

export type PersonaList = ReturnType<typeof createPersonaList>

/** The signed-in user's. */
export const personaList = perUser(createPersonaList)
