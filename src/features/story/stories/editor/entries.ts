interface Entry {
  readonly key: string
}

/** A change that is applied to the newest version of a list. */
export type EntriesChange<E> = (entries: readonly E[]) => readonly E[]

export const changeEntry =
  <E extends Entry>(key: string, fields: Partial<NoInfer<E>>): EntriesChange<E> =>
  (entries) =>
    entries.map((entry) => (entry.key === key ? { ...entry, ...fields } : entry))

export const removeEntry =
  <E extends Entry>(key: string): EntriesChange<E> =>
  (entries) =>
    entries.filter((entry) => entry.key !== key)

/** Moves an entry up (-1) or down (1). At the end of the list, nothing happens. */
export const moveEntry =
  <E extends Entry>(key: string, step: -1 | 1): EntriesChange<E> =>
  (entries) => {
    const from = entries.findIndex((entry) => entry.key === key)
    const [entry, other] = [entries[from], entries[from + step]]
    if (!entry || !other) return entries
    return entries.map((old) => (old === entry ? other : old === other ? entry : old))
  }
