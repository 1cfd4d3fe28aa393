import { asJsonObject, parseJson } from '@/core/json'

const isSame = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

/** The fields of a form that differ from what is saved, as JSON; nothing when none does. An emptied one is null there. */
export function writeChanges<T extends object>(saved: T, now: T): string | undefined {
  const before = saved as Record<string, unknown>
  const changes = Object.entries(now).filter(([key, value]) => !isSame(value, before[key]))
  if (changes.length === 0) return undefined
  return JSON.stringify(Object.fromEntries(changes.map(([key, value]) => [key, value ?? null])))
}

/** What `writeChanges` wrote. */
export function readChanges<T extends object>(text: string | undefined): Partial<T> | undefined {
  const found = text === undefined ? undefined : asJsonObject(parseJson(text))
  if (!found) return undefined
  return Object.fromEntries(Object.entries(found).map(([key, value]) => [key, value ?? undefined])) as Partial<T>
}

/** What undoes changes that were put into a form: only theirs, and only where nobody has written on since. */
export function undoChanges<T extends object>(changes: Partial<T>, before: T, now: T): Partial<T> {
  // lists are made anew at each reading
  const isSame = (key: keyof T) => JSON.stringify(now[key]) === JSON.stringify(changes[key])
  const keys = (Object.keys(changes) as (keyof T)[]).filter(isSame)
  return Object.fromEntries(keys.map((key) => [key, before[key]])) as Partial<T>
}
