/** A change that is applied to the current list, which may be newer than the rendered one. */
type Change<T> = (items: readonly T[]) => readonly T[]

export const changeAt =
  <T>(place: number, fields: Partial<NoInfer<T>>): Change<T> =>
  (items) =>
    items.map((item, index) => (index === place ? { ...item, ...fields } : item))

export const removeAt =
  <T>(place: number): Change<T> =>
  (items) =>
    items.filter((_, index) => index !== place)
