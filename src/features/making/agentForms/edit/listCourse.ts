import { hasArrived, joinLists } from '@/shared/formChanges'
import type { UnsavedList } from './unsavedList'

/** A list in the form that is saved separately from the agent. */
export interface SavedList<T> {
  /** The list in the form. */
  readonly list: readonly T[]
  /** The service's list on which `list` is based. Undefined until it has been loaded. */
  readonly base: readonly T[] | undefined
  /** The list as it was sent, until the service has answered. */
  readonly unheard: readonly T[] | undefined
}

/** How to treat the entries of a list. */
export interface EntryRules<T> {
  /** Returns everything in which two entries can differ. */
  wordsOf(entry: T): object
  /** Whether the user has written anything into the entry. */
  isBegun(entry: T): boolean
  /** Only complete entries are sent to the service. */
  isComplete(entry: T): boolean
  /** Adds entries at the end, without duplicates. */
  unite(first: readonly T[], more: readonly T[]): readonly T[]
}

export type ListNews<T> =
  /** The service's list has been loaded. Another device may have changed it. */
  | { readonly what: 'came'; readonly latest: readonly T[] }
  /** Unsaved changes that were stored on this device are restored. */
  | { readonly what: 'returned'; readonly unsaved: UnsavedList<T> }
  /**
   * The list is being sent, the service has saved it, the service has refused it, or the user discards unsaved changes.
   */
  | { readonly what: 'sent' | 'taken' | 'refused' | 'dropped' }

/** Returns the new state of a list after an event. */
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

/** Whether the list has to be sent to the service. Incomplete entries don't count. */
export const isToBeSaved = <T>({ list, base = [], unheard }: SavedList<T>, rules: EntryRules<T>): boolean =>
  unheard !== undefined || !saySame(list.filter(rules.isComplete), base.filter(rules.isComplete), rules)

/** Returns what has to be stored on the device, including incomplete entries. */
export function findUnsaved<T>({ list, base }: SavedList<T>, rules: EntryRules<T>): UnsavedList<T> | undefined {
  const written = list.filter(rules.isBegun)
  if (saySame(written, (base ?? []).filter(rules.isBegun), rules)) return undefined
  return { list: written, ...(base && { base }) }
}
