import { useRef, useState } from 'react'

/** An entry of a list with its own id, so that its fields keep their text and cursor when other entries come and go. */
export interface Row<T> {
  readonly id: number
  readonly value: T
}

let lastId = 0
const newRow = <T>(value: T): Row<T> => ({ id: ++lastId, value })

interface Copy<T> {
  readonly told: readonly T[]
  readonly rows: readonly Row<T>[]
}

interface RowsOptions<T> {
  readonly given: readonly T[]
  readonly onChanged: (values: readonly T[]) => void
  /** Returns false for entries that are visible, but not reported to `onChanged` yet. */
  readonly isTold?: (value: T) => boolean
}

/**
 * An editor's own copy of a list. Every change is reported to `onChanged`. The copy is only replaced if `given` isn't
 * what was reported last.
 */
export function useRows<T>({ given, onChanged, isTold = () => true }: RowsOptions<T>) {
  const [shown, setShown] = useState<Copy<T>>(() => ({ told: given, rows: given.map(newRow) }))
  // one tap may cause two changes, so each is applied to the latest rows instead of the rendered ones
  const latest = useRef(shown)
  if (given !== latest.current.told) {
    const isSame = JSON.stringify(given) === JSON.stringify(latest.current.told)
    latest.current = { told: given, rows: isSame ? latest.current.rows : given.map(newRow) }
    setShown(latest.current)
  }
  const change = (edit: (rows: readonly Row<T>[]) => readonly Row<T>[]) => {
    const rows = edit(latest.current.rows)
    const told = rows.map(({ value }) => value).filter(isTold)
    latest.current = { told, rows }
    setShown(latest.current)
    onChanged(told)
  }
  return {
    rows: latest.current.rows,
    add: (value: T) => change((rows) => [...rows, newRow(value)]),
    remove: (id: number) => change((rows) => rows.filter((row) => row.id !== id)),
    update: (id: number, fields: Partial<T>) =>
      change((rows) => rows.map((row) => (row.id === id ? { id, value: { ...row.value, ...fields } } : row))),
  }
}
