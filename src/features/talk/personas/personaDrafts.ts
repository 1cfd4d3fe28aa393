import { asJsonObject } from '@/core/json'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { findMade, readSentPersona, type SentPersona } from './newPersona'
import { draftOf, holdsDraft, type Persona, type PersonaDraft, readPersonaDraft } from './persona'

/** The key for the draft of a new persona, which has no id yet. */
export const NEW = '_new'

export interface KeptPersonaDraft extends PersonaDraft {
  /** The unanswered request for this new persona. The user may have changed the text since. */
  readonly sent?: SentPersona | undefined
  /**
   * The draft was typed for a new persona, which then turned out to exist already. The user finds it when adding a
   * persona.
   */
  readonly isForNew?: boolean | undefined
  /** The persona as it was when the user changed it. Another device may save it meanwhile. */
  readonly base?: PersonaDraft | undefined
}

function readKeptDraft(kept: unknown): KeptPersonaDraft {
  const object = asJsonObject(kept) ?? {}
  const base = asJsonObject(object.base)
  return {
    ...readPersonaDraft(object),
    sent: readSentPersona(object.sent),
    isForNew: object.isForNew === true,
    base: base && readPersonaDraft(base),
  }
}

/**
 * Returns undefined if the service already has the content of the draft. If a new persona was created after all and the
 * user has changed the text since, the draft is moved to that persona. Otherwise it would become a second one.
 */
export function settleDraft(
  id: string,
  draft: KeptPersonaDraft,
  personas: readonly Persona[],
): { id: string; draft: KeptPersonaDraft } | undefined {
  const stored = id === NEW ? draft.sent && findMade(personas, draft.sent) : personas.find((one) => one.id === id)
  if (!stored) return { id, draft }
  if (holdsDraft(stored, draft)) return undefined
  return id === NEW ? { id: stored.id, draft: { ...draftOf(draft), isForNew: true } } : { id, draft }
}

/** Unsaved text for the user's personas. The editor opens with it. */
export function createPersonaDrafts() {
  const drafts = createKeptDrafts('persona_drafts_v1', readKeptDraft)
  return {
    ready: drafts.ready,
    get: drafts.get,
    keep: (id: string, draft: PersonaDraft, about?: Omit<KeptPersonaDraft, keyof PersonaDraft>) =>
      drafts.set(id, { ...draft, isForNew: drafts.get(id)?.isForNew, ...about }),
    drop: (id: string) => drafts.set(id),
    settle(personas: readonly Persona[]) {
      for (const [id, draft] of drafts.all()) {
        const settled = settleDraft(id, draft, personas)
        if (settled?.id !== id) drafts.set(id)
        if (settled && settled.draft !== draft) drafts.set(settled.id, settled.draft)
      }
    },
    /** The id of the existing persona that now has the draft for a new one. */
    findForNew: (): string | undefined => drafts.all().find(([, { isForNew }]) => isForNew)?.[0],
  }
}
