import type { StoredDraft } from '../api'

const MOST_OVER = 20

/** Words that the service may not have yet, as the device keeps them. */
export interface UnsavedDraft extends StoredDraft {
  /** The newest draft of the service that these words were written on top of. */
  readonly seen: number
  /** What earlier openings of the chat had kept here. It may have reached the service, and is older than these words. */
  readonly over?: readonly number[]
}

/** What is known of the half sentence in an input. Drafts are told apart by their revision, and a newer one has a higher. */
export interface Draft {
  readonly unsaved?: UnsavedDraft | undefined
  /** What the service holds. */
  readonly saved: string
  /** Whether the service has told it. */
  readonly isKnown: boolean
  /** The newest draft of the service that has stood in this input. */
  readonly seen: number
  readonly over: readonly number[]
  /** Written by another tab, which brings it to the service itself unless it ends before. */
  readonly adopted?: number
}

export const NO_DRAFT: Draft = { saved: '', isKnown: false, seen: -1, over: [] }

export type DraftNews = Readonly<
  /** The input has rested for a moment. What it holds now would get this revision. */
  | { what: 'typed'; revision: number }
  /** An earlier opening of the chat has left words on this device; another tab has just written. */
  | { what: 'recalled' | 'otherTab'; kept: UnsavedDraft }
  | { what: 'fetched'; stored: StoredDraft }
  /** These words go to the service now, and may arrive there whatever is heard; they have arrived. */
  | { what: 'uploading' | 'uploaded'; sent: UnsavedDraft }
>

export const newestRevision = ({ seen, unsaved }: Draft): number => Math.max(seen, unsaved?.clientRevision ?? 0)

/** Nobody loses what was typed meanwhile. */
const joinLines = (text: string, typed: string) => [text, typed].filter(Boolean).join('\n')

const takeOver = (draft: Draft, kept: UnsavedDraft): Draft => ({
  ...draft,
  unsaved: kept,
  seen: Math.max(draft.seen, kept.seen),
  over: [...(kept.over ?? []), kept.clientRevision].slice(-MOST_OVER),
})

/** The one step by which a draft goes on. `input` is what stands there, and what shall stand there from now on. */
export function advanceDraft(draft: Draft, news: DraftNews, input: string): { draft: Draft; input: string } {
  const { unsaved, saved, seen, over } = draft
  const isUntouched = input === (unsaved?.content ?? saved)
  switch (news.what) {
    case 'typed': {
      const typed = { content: input, clientRevision: news.revision, seen, over }
      return { draft: isUntouched ? draft : { ...draft, unsaved: typed }, input }
    }
    case 'recalled':
      if (unsaved) return { draft, input }
      return { draft: takeOver(draft, news.kept), input: joinLines(news.kept.content, input) }
    case 'otherTab': {
      const { content, clientRevision } = news.kept
      if (clientRevision <= newestRevision(draft)) return { draft, input }
      const adopted = { ...takeOver(draft, news.kept), adopted: clientRevision }
      return { draft: adopted, input: isUntouched ? content : joinLines(content, input) }
    }
    case 'fetched': {
      if (draft.isKnown) return { draft, input }
      const { content, clientRevision } = news.stored
      const isFromHere = clientRevision === unsaved?.clientRevision || over.includes(clientRevision)
      const isNew = clientRevision > seen && !isFromHere
      const known = { ...draft, saved: content, isKnown: true, seen: Math.max(seen, clientRevision) }
      return { draft: known, input: isNew ? joinLines(content, input) : input }
    }
    case 'uploading':
      return { draft: { ...draft, seen: news.sent.clientRevision }, input }
    case 'uploaded':
      return {
        draft: { ...draft, saved: news.sent.content, unsaved: unsaved === news.sent ? undefined : unsaved },
        input,
      }
  }
}
