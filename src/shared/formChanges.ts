import { asJsonObject, type JsonObject, parseJson } from '@/core/json'

const isSame = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

/** The fields of a form that differ from what is saved, as JSON; nothing when none does. An emptied one is null there. */
export function writeChanges<T extends object>(saved: T, now: T): string | undefined {
  const before = saved as Record<string, unknown>
  const changes = Object.entries(now).filter(([key, value]) => !isSame(value, before[key]))
  if (changes.length === 0) return undefined
  return JSON.stringify(Object.fromEntries(changes.map(([key, value]) => [key, value ?? null])))
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)

/**
 * What `writeChanges` wrote, for a form as it is now. Another version of the app may have written it: fields that have
 * become something else since are left out, and a text that can't be read is nothing.
 */
export function readChanges<T extends object>(text: string | undefined, now: object): Partial<T> | undefined {
  const found = parseObject(text)
  if (!found) return undefined
  const fields = now as Record<string, unknown>
  const fits = ([key, value]: [string, unknown]) =>
    value === null || fields[key] === undefined || kindOf(value) === kindOf(fields[key])
  const fitting = Object.entries(found).filter(fits)
  return Object.fromEntries(fitting.map(([key, value]) => [key, value ?? undefined])) as Partial<T>
}

function parseObject(text: string | undefined): JsonObject | undefined {
  try {
    return text === undefined ? undefined : asJsonObject(parseJson(text))
  } catch (error) {
    console.debug('读不出上次未完成的内容：', error)
    return undefined
  }
}

/** What undoes changes that were put into a form: only theirs, and only where nobody has written on since. */
export function undoChanges<T extends object>(changes: Partial<T>, before: T, now: T): Partial<T> {
  // lists are made anew at each reading
  const isSame = (key: keyof T) => JSON.stringify(now[key]) === JSON.stringify(changes[key])
  const keys = (Object.keys(changes) as (keyof T)[]).filter(isSame)
  return Object.fromEntries(keys.map((key) => [key, before[key]])) as Partial<T>
}
