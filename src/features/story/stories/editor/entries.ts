interface Entry {
  readonly key: string
}

/** A change of a list that is carried out on what it is by then. */
export type EntriesChange<E> = (entries: readonly E[]) => readonly E[]

export const changeEntry =
  <E extends Entry>(key: string, fields: Partial<NoInfer<E>>): EntriesChange<E> =>
  (entries) =>
    entries.map((entry) => (entry.key === key ? { ...entry, ...fields } : entry))

export const removeEntry =
  <E extends Entry>(key: string): EntriesChange<E> =>
  (entries) =>
    entries.filter((entry) => entry.key !== key)

/** One place up (-1) or down (1); at the end of the list nothing happens. */
export const moveEntry =
  <E extends Entry>(key: string, step: -1 | 1): EntriesChange<E> =>
  (entries) => {
    const from = entries.findIndex((entry) => entry.key === key)
    const [entry, other] = [entries[from], entries[from + step]]
    if (!entry || !other) return entries
    return entries.map((old) => (old === entry ? other : old === other ? entry : old))
  }
