import { perUser } from '@/core/perUser'
import { isGone } from '@/core/refusals'
import { haptic } from '@/platform/phone'
import { joinChanges } from '@/shared/formChanges'
import { mayReplaceTexts } from '@/shared/mayReplaceTexts'
import { createRepeatable, setSurely } from '@/shared/outbox'
import { showSnack } from '@/ui/feedback'
import { activatePersona, deletePersona, updatePersona } from './api'
import { createNewPersona } from './newPersona'
import { activeFirst, draftOf, holdsDraft, type Persona, type PersonaDraft } from './persona'
import { createPersonaDrafts, NEW } from './personaDrafts'
import { createPersonaRows } from './personaRows'

/** The actions on the user's personas. The list itself is in `personaRows`, unsaved text in `personaDrafts`. */
export function createPersonaList() {
  const rows = createPersonaRows()
  const drafts = createPersonaDrafts()
  const newPersona = createNewPersona(rows.fetchAnew)
  const changes = createRepeatable<unknown>()

  const restored = drafts.ready().then(() => {
    const sent = drafts.get(NEW)?.sent
    if (sent) newPersona.resume(sent)
  })

  const keepDraft = (draft: PersonaDraft, persona?: Persona) =>
    drafts.keep(persona?.id ?? NEW, draft, persona ? { base: draftOf(persona) } : { sent: newPersona.findSent() })

  /** Call this when the text was saved or discarded. For a new persona, this also forgets its unanswered request. */
  function dropDraft(id: string) {
    if (id === NEW) newPersona.forget()
    drafts.drop(id)
  }

  /** A repeat has the same key. After a lost answer, the list shows whether the change was made. */
  const changeOnce = (key: string, send: () => Promise<void>, isMade: (personas: readonly Persona[]) => boolean) =>
    changes.run(key, send, async () => isMade(await rows.fetchAnew()))

  /**
   * Adds what was changed elsewhere since the editor was opened with `persona`. Returns undefined if the user doesn't
   * want to save.
   */
  async function joinNews(draft: PersonaDraft, persona: Persona): Promise<PersonaDraft | undefined> {
    const newest = (await rows.fetchAnew()).find(({ id }) => id === persona.id)
    if (!newest) return draft
    const [base, theirs] = [draftOf(persona), draftOf(newest)]
    return (await mayReplaceTexts(base, draft, theirs)) ? joinChanges(base, draft, theirs) : undefined
  }

  async function update(id: string, draft: PersonaDraft): Promise<void> {
    try {
      const saved = await setSurely(
        () => updatePersona(id, draft),
        async () => (await rows.fetchAnew()).find((one) => one.id === id && holdsDraft(one, draft)),
      )
      rows.edit((all) => activeFirst(all.map((one) => (one.id === id ? saved : one))))
      dropDraft(id)
    } catch (error) {
      // the persona was deleted elsewhere, so save the text as a new one
      if (!isGone(error) || drafts.get(NEW)) throw error
      await create(draft)
      rows.edit((all) => all.filter((one) => one.id !== id))
      dropDraft(id)
    }
  }

  async function create(draft: PersonaDraft) {
    const earlier = await newPersona.settle(draft)
    if (earlier) {
      // the last new persona was created although its answer got lost, so change it
      dropDraft(NEW)
      drafts.keep(earlier.id, draft, { isForNew: true })
      return update(earlier.id, draft)
    }
    const making = newPersona.make(draft, rows.state.get().personas ?? [])
    // keeps the request together with the draft, or the persona could be created twice after a restart
    keepDraft(draft)
    const made = await making
    rows.edit((all) => activeFirst([...all.filter(({ id }) => id !== made.id), made]))
    dropDraft(NEW)
  }

  return {
    state: rows.state,
    refresh: () => rows.load(),
    renewQuietly: () => rows.load(true),

    /** Call this before the editor opens. Returns the persona to edit, or undefined for a new one. */
    async ready(persona?: Persona): Promise<Persona | undefined> {
      await restored
      // the last new persona may have been created after all
      if (newPersona.findSent()) await rows.load(true)
      drafts.settle(rows.state.get().personas ?? [])
      if (!drafts.get(NEW)) {
        // the editor opens empty, as if the text were lost
        if (newPersona.findSent() && !drafts.findForNew()) showSnack('上次写的人设已经保存')
        newPersona.forget()
      }
      return persona ?? rows.find(drafts.findForNew() ?? '')
    },

    /** The content with which the editor opens: unsaved text, and what was saved elsewhere since it was typed. */
    draftFor(persona?: Persona): PersonaDraft {
      const kept = drafts.get(persona?.id ?? NEW)
      const ours = draftOf(kept ?? persona)
      return kept?.base ? joinChanges(kept.base, ours, draftOf(persona)) : ours
    },

    /** Call this while the user types. If the text is the same as the saved one, the draft is deleted. */
    keepDraft(persona: Persona | undefined, draft: PersonaDraft) {
      if (JSON.stringify(draft) === JSON.stringify(draftOf(persona))) dropDraft(persona?.id ?? NEW)
      else keepDraft(draft, persona)
    },

    save(draft: PersonaDraft, persona?: Persona): Promise<void> {
      keepDraft(draft, persona)
      return rows.change({
        id: persona?.id ?? NEW,
        failure: persona ? '人设保存失败' : '人设新增失败',
        async run() {
          const joined = persona ? await joinNews(draft, persona) : draft
          if (!joined) return '还没有保存'
          await (persona ? update(persona.id, joined) : create(joined))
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

    /** Makes the persona the current one. This is shown at once, and undone if it fails. */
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

export const personaList = perUser(createPersonaList)
