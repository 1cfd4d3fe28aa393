import { readClearBool } from '../fields'
import { asJsonObject, isAbsent, type JsonObject, parseWhole, textOf } from '../json'

/** What every answer of the service becomes. */
export interface ApiEnvelope<T = unknown> {
  readonly success: boolean
  /** The body's "data"; the whole body when that is no object. */
  readonly data: T | undefined
  readonly message: string
  /** The body's own code; the HTTP status when it has none. */
  readonly code: number | undefined
  /** All other fields beside code, message and data. */
  readonly extra: JsonObject
  readonly headers: Headers
  /** Whether a list has more pages; undefined when the service doesn't say. */
  readonly hasMore: boolean | undefined
}

export function parseApiEnvelope<T>(status: number, headers: Headers, body: unknown): ApiEnvelope<T> {
  const object = asJsonObject(body)
  if (!object) {
    const success = status >= 200 && status < 300
    const hasMore = readHasMore(undefined, {}, headers)
    return { success, data: orNothing<T>(body), message: '', code: status, extra: {}, headers, hasMore }
  }
  const { code: ownCode, message, data, ...extra } = object
  const code = (typeof ownCode === 'number' ? Math.trunc(ownCode) : parseWhole(textOf(ownCode))) ?? status
  return {
    success: code === 200 || code === 0,
    data: orNothing<T>(data),
    message: textOf(message),
    code,
    extra,
    headers,
    hasMore: readHasMore(asJsonObject(data), extra, headers),
  }
}

const orNothing = <T>(value: unknown) => (isAbsent(value) ? undefined : (value as T))

function readHasMore(data: JsonObject | undefined, extra: JsonObject, headers: Headers): boolean | undefined {
  const places = [data?.has_more ?? data?.hasMore, extra.has_more ?? extra.hasMore, headers.get('x-has-more')]
  return places.map(readClearBool).find((flag) => flag !== undefined)
}

/** "message", else "msg", when it says something. */
export function serverMessageOf(body: unknown): string | undefined {
  const object = asJsonObject(body)
  const text = textOf(object?.message ?? object?.msg).trim()
  return text === '' || text === 'null' ? undefined : text
}
