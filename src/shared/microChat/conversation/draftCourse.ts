import type { StoredDraft } from '../api'

const MOST_OVER = 20

/** A draft that the service may not have yet, as it is stored on the device. */
export interface UnsavedDraft extends StoredDraft {
  /** The revision of the service's draft that it is based on. */
  readonly seen: number
  /**
   * The revisions of earlier drafts from this device, which may have reached the service and are replaced by this one.
   */
  readonly over?: readonly number[]
}

/** What is known about the draft in an input. Each draft has a revision, and newer ones have higher numbers. */
export interface Draft {
  readonly unsaved?: UnsavedDraft | undefined
  /** The draft at the service. */
  readonly saved: string
  /** Whether `saved` was loaded. */
  readonly isKnown: boolean
  /** The newest revision of the service that this input has contained. */
  readonly seen: number
  readonly over: readonly number[]
  /** The revision of a draft from another tab, which saves it itself unless it is closed before. */
  readonly adopted?: number
}

export const NO_DRAFT: Draft = { saved: '', isKnown: false, seen: -1, over: [] }

export type DraftNews = Readonly<
  /** The user has stopped typing for a moment. If the text has changed, it gets this revision. */
  | { what: 'typed'; revision: number }
  /** A draft from an earlier opening was found on the device; another tab has just stored one. */
  | { what: 'recalled' | 'otherTab'; kept: UnsavedDraft }
  | { what: 'fetched'; stored: StoredDraft }
  /** A draft is being sent to the service, and may arrive even if the answer gets lost; it has arrived. */
  | { what: 'uploading' | 'uploaded'; sent: UnsavedDraft }
>

export const newestRevision = ({ seen, unsaved }: Draft): number => Math.max(seen, unsaved?.clientRevision ?? 0)

/** Keeps what was typed meanwhile. */
const joinLines = (text: string, typed: string) => [text, typed].filter(Boolean).join('\n')

const takeOver = (draft: Draft, kept: UnsavedDraft): Draft => ({
  ...draft,
  unsaved: kept,
  seen: Math.max(draft.seen, kept.seen),
  over: [...(kept.over ?? []), kept.clientRevision].slice(-MOST_OVER),
})

/** All changes of a draft are made here. Takes the current text of the input, and returns the new one. */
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
