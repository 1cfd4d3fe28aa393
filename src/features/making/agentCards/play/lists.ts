/** Changes of a list that are carried out on what it is by then. */
type Change<T> = (items: readonly T[]) => readonly T[]

export const changeAt =
  <T>(place: number, fields: Partial<NoInfer<T>>): Change<T> =>
  (items) =>
    items.map((item, index) => (index === place ? { ...item, ...fields } : item))

export const removeAt =
  <T>(place: number): Change<T> =>
  (items) =>
    items.filter((_, index) => index !== place)
