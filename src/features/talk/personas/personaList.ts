import { hasCode } from '@/core/api'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { createRepeatable, setSurely } from '@/shared/outbox'
import { activatePersona, deletePersona, updatePersona } from './api'
import { createNewPersona } from './newPersona'
import { activeFirst, draftOf, holdsDraft, type Persona, type PersonaDraft } from './persona'
import { createPersonaDrafts, NEW } from './personaDrafts'
import { createPersonaRows } from './personaRows'

/** What the user does with their personas: the list is in `personaRows`, what was typed in `personaDrafts`. */
export function createPersonaList() {
  const rows = createPersonaRows()
  const drafts = createPersonaDrafts()
  const newPersona = createNewPersona(rows.fetchAnew)
  const changes = createRepeatable<unknown>()

  const restored = drafts.ready().then(() => {
    const sent = drafts.get(NEW)?.sent
    if (sent) newPersona.resume(sent)
  })

  const keepDraft = (id: string, draft: PersonaDraft) =>
    drafts.keep(id, draft, id === NEW ? { sent: newPersona.findSent() } : {})

  /** Nothing more is to come of what was typed there. */
  function dropDraft(id: string) {
    if (id === NEW) newPersona.forget()
    drafts.drop(id)
  }

  /** With the same key it is the same change once more. After a lost answer the list says whether it was made. */
  const changeOnce = (key: string, send: () => Promise<void>, isMade: (personas: readonly Persona[]) => boolean) =>
    changes.run(key, send, async () => isMade(await rows.fetchAnew()))

  async function update(id: string, draft: PersonaDraft): Promise<void> {
    try {
      const saved = await setSurely(
        () => updatePersona(id, draft),
        async () => (await rows.fetchAnew()).find((one) => one.id === id && holdsDraft(one, draft)),
      )
      rows.edit((all) => activeFirst(all.map((one) => (one.id === id ? saved : one))))
      dropDraft(id)
    } catch (error) {
      // deleted elsewhere, its words have no place any more but in a new one
      if (!hasCode(error, 404) || drafts.get(NEW)) throw error
      await create(draft)
      rows.edit((all) => all.filter((one) => one.id !== id))
      dropDraft(id)
    }
  }

  async function create(draft: PersonaDraft) {
    const earlier = await newPersona.settle(draft)
    if (earlier) {
      // it was made although nobody could tell: what was written since changes it
      dropDraft(NEW)
      drafts.keep(earlier.id, draft, { isForNew: true })
      return update(earlier.id, draft)
    }
    const making = newPersona.make(draft, rows.state.get().personas ?? [])
    // whoever opens the app again would make it a second time
    keepDraft(NEW, draft)
    const made = await making
    rows.edit((all) => activeFirst([...all.filter(({ id }) => id !== made.id), made]))
    dropDraft(NEW)
  }

  return {
    state: rows.state,
    refresh: () => rows.load(),

    /** Before the editor opens. Answers whom it is about, nobody for a new persona. */
    async ready(persona?: Persona): Promise<Persona | undefined> {
      await restored
      // the last new one may have arrived
      if (newPersona.findSent()) await rows.load(true)
      drafts.settle(rows.state.get().personas ?? [])
      if (!drafts.get(NEW)) newPersona.forget()
      return persona ?? rows.find(drafts.findForNew() ?? '')
    },

    /** What the editor starts with. */
    draftFor: (persona?: Persona): PersonaDraft => draftOf(drafts.get(persona?.id ?? NEW) ?? persona),

    /** Called as the user types. Whoever goes back to what is stored has given up the rest. */
    keepDraft(persona: Persona | undefined, draft: PersonaDraft) {
      const id = persona?.id ?? NEW
      if (JSON.stringify(draft) === JSON.stringify(draftOf(persona))) dropDraft(id)
      else keepDraft(id, draft)
    },

    save(draft: PersonaDraft, persona?: Persona): Promise<void> {
      const id = persona?.id ?? NEW
      keepDraft(id, draft)
      return rows.change({
        id,
        failure: persona ? '人设保存失败' : '人设新增失败',
        async run() {
          await (persona ? update(id, draft) : create(draft))
          return persona ? '人设已保存' : '人设已新增'
        },
      })
    },

    remove: ({ id }: Persona): Promise<void> =>
      rows.change({
        id,
        failure: '人设删除失败，请稍后重试',
        async run() {
          const send = async () => {
            const left = await deletePersona(id)
            rows.edit(() => left)
          }
          await changeOnce(`remove ${id}`, send, (all) => !all.some((one) => one.id === id))
          dropDraft(id)
          return '人设已删除'
        },
      }),

    /** Makes the persona the current one. It shows at once, and goes back when that fails. */
    async activate(persona: Persona): Promise<void> {
      const { personas, busyPersonaId } = rows.state.get()
      if (persona.isActive || busyPersonaId !== undefined) return
      haptic()
      const before = personas?.find(({ isActive }) => isActive)?.id
      const markActive = (id: string | undefined) =>
        rows.edit((all) =>
          all.map((one) => (one.isActive === (one.id === id) ? one : { ...one, isActive: one.id === id })),
        )
      markActive(persona.id)
      const send = async () => {
        try {
          const answered = await activatePersona(persona.id)
          const active = { ...(answered ?? persona), isActive: true }
          rows.edit((all) => all.map((one) => (one.id === persona.id ? active : one)))
        } catch (error) {
          markActive(before)
          throw error
        }
      }
      await rows.change({
        id: persona.id,
        failure: '人设切换失败，请稍后重试',
        async run() {
          await changeOnce(`activate ${persona.id}`, send, (all) =>
            all.some(({ id, isActive }) => id === persona.id && isActive),
          )
          return `已切换到“${(rows.find(persona.id) ?? persona).title}”`
        },
      })
    },
  }
}

export type PersonaList = ReturnType<typeof createPersonaList>

/** The signed-in user's. */
export const personaList = perUser(createPersonaList)
