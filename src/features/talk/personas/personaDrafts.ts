import { asJsonObject } from '@/core/json'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { findMade, readSentPersona, type SentPersona } from './newPersona'
import { draftOf, holdsDraft, type Persona, type PersonaDraft, readPersonaDraft } from './persona'

/** In the place of an id, for the persona that is being created. */
export const NEW = '_new'

export interface KeptPersonaDraft extends PersonaDraft {
  /** It went out as a new persona, perhaps with fewer words, and nobody knows whether it was made. */
  readonly sent?: SentPersona | undefined
  /** It was typed for a new persona, which had been made already: whoever looks for the words there finds them here. */
  readonly isForNew?: boolean | undefined
}

function readKeptDraft(kept: unknown): KeptPersonaDraft {
  const object = asJsonObject(kept) ?? {}
  return { ...readPersonaDraft(object), sent: readSentPersona(object.sent), isForNew: object.isForNew === true }
}

/**
 * What the service has is no draft any more. What was written on after a new persona had gone out changes that one, once
 * the list shows it: another would be a second one.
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

/** What was typed for the user's personas and isn't stored yet. The editor goes on from there. */
export function createPersonaDrafts() {
  const drafts = createKeptDrafts('persona_drafts_v1', readKeptDraft)
  return {
    ready: drafts.ready,
    get: drafts.get,
    keep: (id: string, draft: PersonaDraft, about?: Pick<KeptPersonaDraft, 'sent' | 'isForNew'>) =>
      drafts.set(id, { ...draft, isForNew: drafts.get(id)?.isForNew, ...about }),
    drop: (id: string) => drafts.set(id),
    settle(personas: readonly Persona[]) {
      for (const [id, draft] of drafts.all()) {
        const settled = settleDraft(id, draft, personas)
        if (settled?.id !== id) drafts.set(id)
        if (settled && settled.draft !== draft) drafts.set(settled.id, settled.draft)
      }
    },
    /** Where what was typed for a new persona stands by now. */
    findForNew: (): string | undefined => drafts.all().find(([, { isForNew }]) => isForNew)?.[0],
  }
}
