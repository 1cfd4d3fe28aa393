import type { JsonObject } from '@/core/json'

export interface SeenRequest {
  method: string
  path: string
  query: JsonObject
  body: unknown
  userId: string | undefined
  status: number
  /** What the app did wrong; a test that expects none checks `service.wrongRequests()`. */
  wrong?: string
}

/** The limit for the texts of all requests. Parsed, a text like "{},{},{}" takes up to fifty times as much memory. */
const MOST_BYTES = 4 * 2 ** 20
const LONGEST_BODY = 64 * 2 ** 10
/** The size of a request without its texts. */
const BYTES_EACH = 2 ** 10

/** Keeps the latest requests up to a total size, because clients decide how large they are. */
export function requestLog(mostBytes = MOST_BYTES) {
  const seen: SeenRequest[] = []
  const sizes = new Map<SeenRequest, number>()
  let sum = 0
  const grow = (record: SeenRequest, bytes: number) => {
    sizes.set(record, (sizes.get(record) ?? 0) + bytes)
    sum += bytes
    while (sum > mostBytes) {
      const oldest = seen.shift()
      // tests may empty the list
      sum = oldest ? sum - (sizes.get(oldest) ?? 0) : 0
      if (oldest) sizes.delete(oldest)
    }
  }
  return {
    /** Oldest first. */
    seen,
    add(record: SeenRequest, target: string) {
      seen.push(record)
      grow(record, BYTES_EACH + target.length)
    },
    addBody(record: SeenRequest, body: unknown, bytes: number) {
      // if the body took long to arrive, the request may no longer be in the list
      if (bytes > LONGEST_BODY || !sizes.has(record)) return
      record.body = body
      grow(record, bytes)
    },
  }
}
