import { hasCode } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { createRepeatable, isRefusal, setSurely, UnclearAnswerError } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { activatePersona, deletePersona, listPersonas, updatePersona } from './api'
import { createKeptDrafts } from './keptDrafts'
import { createNewPersona, readSentPersona, type SentPersona } from './newPersona'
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

/** What was typed and not stored yet. */
interface KeptDraft extends PersonaDraft {
  /** It went out as a new persona, perhaps with fewer words, and nobody knows whether it was made. */
  readonly sent?: SentPersona | undefined
  /** It was typed for a new persona, which had been made already: whoever looks for the words there finds them here. */
  readonly isForNew?: boolean | undefined
}

const readKeptDraft = (object: JsonObject): KeptDraft => ({
  ...readPersonaDraft(object),
  sent: readSentPersona(object.sent),
  isForNew: object.isForNew === true,
})

interface Change {
  readonly id: string
  readonly failure: string
  /** Answers what to tell the user. */
  run(): Promise<string>
}

/**
 * The user's personas. A change goes on when its page is closed, tells how it ended, and is still there when the page
 * opens again.
 */
export function createPersonaList() {
  const state = stateHolder(firstState)
  /** The editor goes on from there. */
  const drafts = createKeptDrafts('persona_drafts_v1', readKeptDraft)
  const changes = createRepeatable<unknown>()
  const newPersona = createNewPersona(fetchAnew)
  let newest = 0
  /** Whether the list was asked for since the last change whose end nobody knows. */
  let isSure = false

  const keepDraft = (id: string, draft: PersonaDraft, isForNew = drafts.get(id)?.isForNew) =>
    drafts.set(id, { ...draft, isForNew, ...(id === NEW && { sent: newPersona.findSent() }) })

  /** Nothing more is to come of what was typed there. */
  function dropDraft(id: string) {
    if (id === NEW) newPersona.forget()
    drafts.set(id)
  }

  const restored = drafts.ready().then(() => {
    const sent = drafts.get(NEW)?.sent
    if (sent) newPersona.resume(sent)
  })

  /** What the service has is no draft any more. An editor that is still open goes on with what was sent. */
  function dropStoredDrafts(personas: readonly Persona[]) {
    isSure = true
    const made = newPersona.findMade(personas)
    for (const [id, draft] of drafts.all()) {
      const stored = id === NEW ? made : personas.find((one) => one.id === id)
      if (stored && holdsDraft(stored, draft)) drafts.set(id)
    }
  }

  /** After a lost answer. */
  async function fetchAnew(): Promise<readonly Persona[]> {
    isSure = false
    const personas = await listPersonas()
    dropStoredDrafts(personas)
    state.patch({ personas })
    return personas
  }

  /** It was made although nobody could tell: what was written since changes it. */
  function goOnWith(made: Persona) {
    const draft = drafts.get(NEW)
    dropDraft(NEW)
    if (draft) keepDraft(made.id, draftOf(draft), true)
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

  async function change({ id, failure, run }: Change) {
    if (state.get().busyPersonaId !== undefined) return
    // A list that is on its way may know nothing of this change.
    newest++
    state.patch({ busyPersonaId: id, loading: false })
    let isOld = false
    try {
      showSnack(await run())
    } catch (error) {
      tell(error, failure)
      isOld = isRefusal(error)
    } finally {
      state.patch({ busyPersonaId: undefined })
    }
    // what the service refuses may be gone
    if (isOld || !state.get().personas) await load(true)
  }

  /** With the same key it is the same change once more. After a lost answer the list says whether it was made. */
  const changeOnce = (key: string, send: () => Promise<void>, isMade: (personas: readonly Persona[]) => boolean) =>
    changes.run(key, send, async () => isMade(await fetchAnew()))

  async function update(id: string, draft: PersonaDraft): Promise<void> {
    try {
      const saved = await setSurely(
        () => updatePersona(id, draft),
        async () => (await fetchAnew()).find((one) => one.id === id && holdsDraft(one, draft)),
      )
      edit((all) => activeFirst(all.map((one) => (one.id === id ? saved : one))))
      dropDraft(id)
    } catch (error) {
      // deleted elsewhere, its words have no place any more but in a new one
      if (!hasCode(error, 404) || drafts.get(NEW)) throw error
      await create(draft)
      edit((all) => all.filter((one) => one.id !== id))
      dropDraft(id)
    }
  }

  async function create(draft: PersonaDraft) {
    const earlier = await newPersona.settle(draft)
    if (earlier) {
      goOnWith(earlier)
      return update(earlier.id, draft)
    }
    const making = newPersona.make(draft, state.get().personas ?? [])
    // whoever opens the app again would make it a second time
    keepDraft(NEW, draft)
    const made = await making
    edit((all) => activeFirst([...all.filter(({ id }) => id !== made.id), made]))
    dropDraft(NEW)
  }

  return {
    state,
    refresh: () => load(false),
    /** Resolves when it is clear what the editor starts with; answers whom it is about, nobody for a new persona. */
    async ready(persona?: Persona): Promise<Persona | undefined> {
      await restored
      if (!isSure && drafts.all().length > 0) await load(true)
      const { personas = [] } = state.get()
      // the list may have come before the drafts
      if (isSure) dropStoredDrafts(personas)
      if (!drafts.get(NEW)) newPersona.forget()
      const made = newPersona.findMade(personas)
      if (made && (!persona || persona.id === made.id)) goOnWith(made)
      return persona ?? personas.find(({ id }) => drafts.get(id)?.isForNew)
    },

    /** What the editor starts with. */
    draftFor: (persona?: Persona): PersonaDraft => draftOf(drafts.get(persona?.id ?? NEW) ?? persona),

    /** Called as the user types; without a draft the text is given up. */
    keepDraft(persona: Persona | undefined, draft?: PersonaDraft) {
      const id = persona?.id ?? NEW
      if (draft) keepDraft(id, draft)
      else dropDraft(id)
    },

    save(draft: PersonaDraft, persona?: Persona): Promise<void> {
      const id = persona?.id ?? NEW
      keepDraft(id, draft)
      return change({
        id,
        failure: persona ? '人设保存失败' : '人设新增失败',
        async run() {
          await (persona ? update(id, draft) : create(draft))
          return persona ? '人设已保存' : '人设已新增'
        },
      })
    },

    remove: ({ id }: Persona): Promise<void> =>
      change({
        id,
        failure: '人设删除失败，请稍后重试',
        async run() {
          const send = async () => {
            const personas = await deletePersona(id)
            state.patch({ personas })
          }
          await changeOnce(`remove ${id}`, send, (all) => !all.some((one) => one.id === id))
          dropDraft(id)
          return '人设已删除'
        },
      }),

    /** Makes the persona the current one. It shows at once, and goes back when that fails. */
    async activate(persona: Persona) {
      if (persona.isActive || state.get().busyPersonaId !== undefined) return
      haptic()
      const before = state.get().personas?.find(({ isActive }) => isActive)?.id
      const markActive = (id: string | undefined) =>
        edit((all) => all.map((one) => (one.isActive === (one.id === id) ? one : { ...one, isActive: one.id === id })))
      markActive(persona.id)
      const send = async () => {
        try {
          const answered = await activatePersona(persona.id)
          const active = { ...(answered ?? persona), isActive: true }
          edit((all) => all.map((one) => (one.id === persona.id ? active : one)))
        } catch (error) {
          markActive(before)
          throw error
        }
      }
      await change({
        id: persona.id,
        failure: '人设切换失败，请稍后重试',
        async run() {
          await changeOnce(`activate ${persona.id}`, send, (all) =>
            all.some(({ id, isActive }) => id === persona.id && isActive),
          )
          const now = state.get().personas?.find(({ id }) => id === persona.id) ?? persona
          return `已切换到“${now.title}”`
        },
      })
    },
  }
}

export type PersonaList = ReturnType<typeof createPersonaList>

/** The signed-in user's. */
export const personaList = perUser(createPersonaList)
