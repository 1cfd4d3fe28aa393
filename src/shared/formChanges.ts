import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { writeWithFiles } from './keptFiles'

// compares the content, because each reading creates new lists
const isSame = (one: unknown, other: unknown) => one === other || writeWithFiles(one) === writeWithFiles(other)

/** The fields of a form that differ from the saved ones; undefined if there are none. */
export function findChanges<T extends object>(saved: T, now: T): Partial<T> | undefined {
  const before = saved as Record<string, unknown>
  const changes = Object.entries(now).filter(([key, value]) => !isSame(value, before[key]))
  return changes.length === 0 ? undefined : (Object.fromEntries(changes) as Partial<T>)
}

/** The same as JSON, to be stored on the device. Empty fields become null. */
export function writeChanges<T extends object>(saved: T, now: T): string | undefined {
  const changes = findChanges(saved, now)
  if (!changes) return undefined
  const fields = Object.entries(changes).map(([key, value]) => [key, value ?? null])
  // for `joinKept` and `replacesNews`, because another device may change these lists and texts
  const before = Object.entries(saved).filter(
    ([key, value]) => key in changes && (Array.isArray(value) || typeof value === 'string'),
  )
  const savedBefore = before.length > 0 ? Object.fromEntries(before) : undefined
  return writeWithFiles({ ...Object.fromEntries(fields), savedBefore })
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)

function readKept(stored: unknown, now: object) {
  const found = typeof stored === 'string' ? parseObject(stored) : asJsonObject(stored)
  if (!found) return undefined
  const fields = now as Record<string, unknown>
  const fits = ([key, value]: [string, unknown]) =>
    value === null || value instanceof File || fields[key] === undefined || kindOf(value) === kindOf(fields[key])
  const { savedBefore, ...changes } = found
  const fitting = Object.entries(changes).filter(fits)
  return {
    changes: Object.fromEntries(fitting.map(([key, value]) => [key, value ?? undefined])),
    savedBefore: asJsonObject(savedBefore),
  }
}

/**
 * Reads the text of `writeChanges`. It may be from another version of the app: fields whose kind has changed are left
 * out, and an unreadable text gives undefined. For a form with pictures, pass the result of `readWithFiles`.
 */
export const readChanges = <T extends object>(stored: unknown, now: object): Partial<T> | undefined =>
  readKept(stored, now)?.changes as Partial<T> | undefined

/** Like `readChanges`, but keeps what another device has added to the form's lists meanwhile. */
export function joinKept<T extends object>(stored: unknown, now: object): Partial<T> | undefined {
  const kept = readKept(stored, now)
  if (!kept) return undefined
  const { changes, savedBefore } = kept
  const base = { ...now, ...savedBefore }
  const joined = joinChanges<object>(base, { ...base, ...changes }, now)
  return Object.fromEntries(Object.entries(joined).filter(([key]) => key in changes)) as Partial<T>
}

/** Whether a stored text would replace one that another tab or device has saved since. */
export function replacesNews(stored: unknown, now: object): boolean {
  const { changes = {}, savedBefore = {} } = readKept(stored, now) ?? {}
  return replacesTexts<object>(savedBefore, changes, now)
}

/**
 * Whether saving a form would replace a text that another device has changed since. The arguments are those of
 * `joinChanges`.
 */
export function replacesTexts<T extends object>(base: T, ours: T, theirs: T, sent?: T): boolean {
  const isNews = (key: keyof T) => ![base, ours, sent].some((known) => known && hasArrived(known[key], theirs[key]))
  return (Object.keys(ours) as (keyof T)[]).some(
    (key) => typeof base[key] === 'string' && !isSame(base[key], ours[key]) && isNews(key),
  )
}

function parseObject(text: string): JsonObject | undefined {
  try {
    return asJsonObject(parseJson(text))
  } catch (error) {
    console.debug('读不出上次未完成的内容：', error)
    return undefined
  }
}

/** Returns the fields that undo `changes`, except those that were changed again since. */
export function undoChanges<T extends object>(changes: Partial<T>, before: T, now: T): Partial<T> {
  const keys = (Object.keys(changes) as (keyof T)[]).filter((key) => isSame(now[key], changes[key]))
  return Object.fromEntries(keys.map((key) => [key, before[key]])) as Partial<T>
}

/** Identifies an entry of a list: by its id, or else by its content. */
const nameEntry = (entry: unknown): unknown => asJsonObject(entry)?.id || writeWithFiles(entry)

/** The content of an entry, without its id and the spaces around texts, which the service may change. */
const wordsOf = (entry: unknown): string =>
  JSON.stringify(entry, (key, value) => (key === 'id' ? undefined : typeof value === 'string' ? value.trim() : value))

/** `joinChanges` for the entries of a list. What was added elsewhere comes last. */
export function joinLists<T>(
  base: readonly T[],
  ours: readonly T[],
  theirs: readonly T[],
  nameOf: (entry: T) => unknown = nameEntry,
): T[] {
  const byName = (list: readonly T[]) => new Map(list.map((entry) => [nameOf(entry), entry]))
  const [before, here, there] = [byName(base), byName(ours), byName(theirs)]
  const kept = ours.flatMap((entry) => {
    const [was, now] = [before.get(nameOf(entry)), there.get(nameOf(entry))]
    if (was === undefined) return [entry]
    // it was removed elsewhere, and only stays if it was changed here
    if (now === undefined) return isSame(was, entry) ? [] : [entry]
    return [asJsonObject(entry) ? joinChanges(was as object, entry as object, now as object) : entry] as T[]
  })
  // entries that were sent from here may have arrived although the answer got lost
  const said = new Set(ours.map(wordsOf))
  const isNews = (entry: T) => ![before, here].some((known) => known.has(nameOf(entry))) && !said.has(wordsOf(entry))
  return [...kept, ...theirs.filter(isNews)]
}

/** Whether the service has what was sent, after a lost answer. */
export const hasArrived = (sent: unknown, theirs: unknown): boolean => wordsOf(sent) === wordsOf(theirs)

/**
 * Joins a form that was changed here (from `base` to `ours`) with what another device has saved since (`theirs`):
 * fields that were changed here keep their value, all others get the other device's. After a lost answer pass what was
 * sent as `sent`, so that it isn't taken for a change of the other device.
 */
export function joinChanges<T extends object>(base: T, ours: T, theirs: T, sent?: T): T {
  const join = (was: unknown, here: unknown, there: unknown) => {
    if (isSame(was, here)) return there
    const areLists = [was, here, there].every(Array.isArray) && !isSame(was, there)
    return areLists ? joinLists(was as unknown[], here as unknown[], there as unknown[]) : here
  }
  const keys = Object.keys({ ...theirs, ...ours }) as (keyof T)[]
  const baseOf = (key: keyof T) => (sent && hasArrived(sent[key], theirs[key]) ? sent[key] : base[key])
  return Object.fromEntries(keys.map((key) => [key, join(baseOf(key), ours[key], theirs[key])])) as T
}
