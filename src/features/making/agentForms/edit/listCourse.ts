import { hasArrived, joinLists } from '@/shared/formChanges'
import type { UnsavedList } from './unsavedList'

/** A list of the form that the service keeps apart from its agent. */
export interface SavedList<T> {
  /** As the form has it. */
  readonly list: readonly T[]
  /** The service's from which that was made; nothing as long as it has never come. */
  readonly base: readonly T[] | undefined
  /** As it went out, until the service has answered. */
  readonly unheard: readonly T[] | undefined
}

/** What is to know of its entries. */
export interface EntryRules<T> {
  /** All in which two of them can differ. */
  wordsOf(entry: T): object
  /** Somebody has written something into it. */
  isBegun(entry: T): boolean
  /** The service takes no others. */
  isComplete(entry: T): boolean
  /** Puts more behind those that are there. */
  unite(first: readonly T[], more: readonly T[]): readonly T[]
}

export type ListNews<T> =
  /** The service tells its list. Another device may have saved it since. */
  | { readonly what: 'came'; readonly latest: readonly T[] }
  /** What was left unsaved on this device is put back. */
  | { readonly what: 'returned'; readonly unsaved: UnsavedList<T> }
  /** The list goes out; the service has taken it; it has said no; its author gives up what isn't saved. */
  | { readonly what: 'sent' | 'taken' | 'refused' | 'dropped' }

/** The one step by which such a list goes on. */
export function advanceList<T>(now: SavedList<T>, news: ListNews<T>, rules: EntryRules<T>): SavedList<T> {
  const { list, base, unheard } = now
  const { unite, isComplete } = rules
  const nameOf = (entry: T) => JSON.stringify(rules.wordsOf(entry))
  switch (news.what) {
    case 'came': {
      const { latest } = news
      const isThere = unheard !== undefined && hasArrived(unheard.map(rules.wordsOf), latest.map(rules.wordsOf))
      const from = isThere ? unheard : base
      const next = { base: latest, unheard: isThere ? undefined : unheard }
      if (!from) return { ...next, list: unite(latest, list) }
      return { ...next, list: saySame(list, from, rules) ? latest : joinLists(from, list, latest, nameOf) }
    }
    case 'returned': {
      const { unsaved } = news
      if (!base || !unsaved.base) return { ...now, list: unite(list, unsaved.list), base: base ?? unsaved.base }
      return { ...now, list: joinLists(unsaved.base, unsaved.list, base, nameOf) }
    }
    case 'sent':
      return { ...now, unheard: list.filter(isComplete) }
    case 'taken':
      return { ...now, base: unheard, unheard: undefined }
    case 'refused':
      return { ...now, unheard: undefined }
    case 'dropped':
      return { ...now, list: base ?? [] }
  }
}

const saySame = <T>(one: readonly T[], other: readonly T[], { wordsOf }: EntryRules<T>) =>
  JSON.stringify(one.map(wordsOf)) === JSON.stringify(other.map(wordsOf))

/** Whether the service should get it: half-written entries are none of its business yet. */
export const isToBeSaved = <T>({ list, base = [], unheard }: SavedList<T>, rules: EntryRules<T>): boolean =>
  unheard !== undefined || !saySame(list.filter(rules.isComplete), base.filter(rules.isComplete), rules)

/** What the device has to keep, half-written entries included. */
export function findUnsaved<T>({ list, base }: SavedList<T>, rules: EntryRules<T>): UnsavedList<T> | undefined {
  const written = list.filter(rules.isBegun)
  if (saySame(written, (base ?? []).filter(rules.isBegun), rules)) return undefined
  return { list: written, ...(base && { base }) }
}
