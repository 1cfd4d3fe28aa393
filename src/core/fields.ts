import { parseTime } from './chinaTime'
import {
  isAbsent,
  type JsonObject,
  parseWhole,
  readObjectList,
  readOptionalInt,
  readTime,
  textOf,
  timeAt,
} from './json'

/**
 * Readers that try several keys: message, mail and snapshot payloads come from several generations of the
 * service, which name the same field in different ways. The first usable value wins; none of them fails.
 */
type Keys = readonly string[]

/** The first defined result of `read` over the values under `keys`. */
function firstOf<T>(object: JsonObject, keys: Keys, read: (value: unknown) => T | undefined): T | undefined {
  for (const key of keys) {
    const found = read(object[key])
    if (found !== undefined) return found
  }
  return undefined
}

export function pickText(object: JsonObject, keys: Keys): string | undefined {
  return firstOf(object, keys, (value) => {
    const text = textOf(value).trim()
    return text === '' || text.toLowerCase() === 'null' ? undefined : text
  })
}

export const pickTextOr = (object: JsonObject, keys: Keys, fallback = ''): string => pickText(object, keys) ?? fallback

/** Like `pickText`, but somebody may really write "NULL". */
export function pickMessageText(object: JsonObject, keys: Keys): string | undefined {
  return firstOf(object, keys, (value) => {
    const text = textOf(value).trim()
    return text === '' || text === 'null' ? undefined : text
  })
}

export const pickMessageTextOr = (object: JsonObject, keys: Keys, fallback: string): string =>
  pickMessageText(object, keys) ?? fallback

/** true or false for what clearly says so, else nothing. */
export function readClearBool(value: unknown): boolean | undefined {
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return value !== 0
  const text = textOf(value).trim().toLowerCase()
  if (text === 'true' || text === '1') return true
  return text === 'false' || text === '0' ? false : undefined
}

export function pickBool(object: JsonObject, keys: Keys, fallback: boolean): boolean {
  const read = (value: unknown) => (typeof value === 'number' ? Math.trunc(value) === 1 : readClearBool(value))
  return firstOf(object, keys, read) ?? fallback
}

export function pickInt(object: JsonObject, keys: Keys): number | undefined {
  return firstOf(object, keys, (value) =>
    typeof value === 'number' ? Math.trunc(value) : isAbsent(value) ? undefined : parseWhole(textOf(value)),
  )
}

/** For records whose fields have a newer and an older name: `of('sellerName')` finds "sellerName", else "seller_name". */
export const fieldsOf =
  (object: JsonObject) =>
  (name: string): unknown =>
    object[name] ?? object[name.replace(/[A-Z]/g, (sign) => `_${sign.toLowerCase()}`)]

const OWNER_KEYS = ['is_me', 'isMe', 'mine', 'self', 'from_me', 'fromMe', 'sender_type', 'senderType', 'role', 'from']
const OWNER_WORDS = ['1', 'true', 'me', 'mine', 'self', 'user', 'owner']

/** The first key that is there decides alone, also when it says no. */
export function isOwnMessage(object: JsonObject): boolean {
  const value = object[OWNER_KEYS.find((key) => !isAbsent(object[key])) ?? '']
  if (typeof value === 'number') return Math.trunc(value) === 1
  return typeof value === 'string' ? OWNER_WORDS.includes(value.trim().toLowerCase()) : value === true
}

const TIME_KEYS = ['sort_time', 'sortTime', 'create_time', 'createTime', 'created_at', 'createdAt', 'time', 'timestamp']

/** Numbers are returned unchanged, whatever their unit. A time in text form becomes milliseconds since 1970. */
export function readMessageTime(object: JsonObject): number | undefined {
  const value = object[TIME_KEYS.find((key) => !isAbsent(object[key])) ?? '']
  if (typeof value === 'number') return Math.trunc(value)
  const text = textOf(value).trim()
  return parseWhole(text) ?? parseTime(text)?.getTime()
}

/** True for `true`, any number but 0, "true", "1", "yes" and "y". */
export function readTruthy(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  return typeof value === 'number'
    ? value !== 0
    : ['true', '1', 'yes', 'y'].includes(textOf(value).trim().toLowerCase())
}

/** True unless the value clearly means no. */
export const readUnlessNo = (value: unknown): boolean => readClearBool(value) !== false

/** The first time among several keys: milliseconds since 1970, or written out. */
export const pickTime = (object: JsonObject, keys: Keys): Date | undefined =>
  firstOf(object, keys, (value) => {
    const milliseconds = readOptionalInt(value)
    return milliseconds === undefined ? readTime(value) : timeAt(milliseconds)
  })

export function readMapList(value: unknown): JsonObject[] {
  return readObjectList(value, (item) => item)
}
