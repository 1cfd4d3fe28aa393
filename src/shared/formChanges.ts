import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { writeWithFiles } from './keptFiles'

// lists are made anew at each reading
const isSame = (one: unknown, other: unknown) => one === other || writeWithFiles(one) === writeWithFiles(other)

/** The fields of a form that differ from what is saved; nothing when none does. */
export function findChanges<T extends object>(saved: T, now: T): Partial<T> | undefined {
  const before = saved as Record<string, unknown>
  const changes = Object.entries(now).filter(([key, value]) => !isSame(value, before[key]))
  return changes.length === 0 ? undefined : (Object.fromEntries(changes) as Partial<T>)
}

/** The same as JSON, for the device to keep. An emptied field is null there. */
export function writeChanges<T extends object>(saved: T, now: T): string | undefined {
  const changes = findChanges(saved, now)
  if (!changes) return undefined
  const fields = Object.entries(changes).map(([key, value]) => [key, value ?? null])
  // as they were: another device may add to them meanwhile
  const lists = Object.entries(saved).filter(([key, value]) => key in changes && Array.isArray(value))
  const listsBefore = lists.length > 0 ? Object.fromEntries(lists) : undefined
  return writeWithFiles({ ...Object.fromEntries(fields), listsBefore })
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)

function readKept(stored: unknown, now: object) {
  const found = typeof stored === 'string' ? parseObject(stored) : asJsonObject(stored)
  if (!found) return undefined
  const fields = now as Record<string, unknown>
  const fits = ([key, value]: [string, unknown]) =>
    value === null || value instanceof File || fields[key] === undefined || kindOf(value) === kindOf(fields[key])
  const { listsBefore, ...changes } = found
  const fitting = Object.entries(changes).filter(fits)
  return {
    changes: Object.fromEntries(fitting.map(([key, value]) => [key, value ?? undefined])),
    listsBefore: asJsonObject(listsBefore),
  }
}

/**
 * What `writeChanges` wrote, for a form as it is now. Another version of the app may have written it: fields that have
 * become something else since are left out, and a text that can't be read is nothing. A form with pictures gives what
 * `readWithFiles` makes of the text.
 */
export const readChanges = <T extends object>(stored: unknown, now: object): Partial<T> | undefined =>
  readKept(stored, now)?.changes as Partial<T> | undefined

/** The same where another device may have saved the form meanwhile: what that added to its lists stays. */
export function joinKept<T extends object>(stored: unknown, now: object): Partial<T> | undefined {
  const kept = readKept(stored, now)
  if (!kept) return undefined
  const { changes, listsBefore } = kept
  const base = { ...now, ...listsBefore }
  const joined = joinChanges<object>(base, { ...base, ...changes }, now)
  return Object.fromEntries(Object.entries(joined).filter(([key]) => key in changes)) as Partial<T>
}

function parseObject(text: string): JsonObject | undefined {
  try {
    return asJsonObject(parseJson(text))
  } catch (error) {
    console.debug('读不出上次未完成的内容：', error)
    return undefined
  }
}

/** What undoes changes that were put into a form: only theirs, and only where nobody has written on since. */
export function undoChanges<T extends object>(changes: Partial<T>, before: T, now: T): Partial<T> {
  const keys = (Object.keys(changes) as (keyof T)[]).filter((key) => isSame(now[key], changes[key]))
  return Object.fromEntries(keys.map((key) => [key, before[key]])) as Partial<T>
}

/** An entry with an id stays itself when it is changed; any other is what it says. */
const nameEntry = (entry: unknown): unknown => asJsonObject(entry)?.id || writeWithFiles(entry)

/** All that an entry says, as it also comes back from the service: with a new id, and no spaces around its texts. */
const wordsOf = (entry: unknown): string =>
  JSON.stringify(entry, (key, value) => (key === 'id' ? undefined : typeof value === 'string' ? value.trim() : value))

/** `joinChanges` for a list, entry by entry. What was added there stands last. */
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
    // removed there: only what was written here since brings it back
    if (now === undefined) return isSame(was, entry) ? [] : [entry]
    return [asJsonObject(entry) ? joinChanges(was as object, entry as object, now as object) : entry] as T[]
  })
  // what was sent from here may have arrived without an answer
  const said = new Set(ours.map(wordsOf))
  const isNews = (entry: T) => ![before, here].some((known) => known.has(nameOf(entry))) && !said.has(wordsOf(entry))
  return [...kept, ...theirs.filter(isNews)]
}

/** Whether the service has what was sent, although its answer got lost. */
export const hasArrived = (sent: unknown, theirs: unknown): boolean => wordsOf(sent) === wordsOf(theirs)

/**
 * A form that was filled from `base`, over what another device has saved since: what was changed here stands, and all
 * that nobody touched here is as it is there. Once the answer to `sent` got lost, what `theirs` says in the same words
 * came from here, and is no news.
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
