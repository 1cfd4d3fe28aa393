import { parseJson } from '../json'

type Bytes = Uint8Array<ArrayBuffer>

/** Of a long answer only these parts are read: its head, where the list begins, and its end. */
const [HEAD_BYTES, END_BYTES] = [1024, 32 * 1024]
/** The first cuts may fall into a list inside a record. */
const MOST_CUTS = 10

const decode = (parts: readonly Bytes[]): string => {
  const decoder = new TextDecoder()
  return parts.map((part) => decoder.decode(part, { stream: true })).join('')
}

/** The last `size` bytes, without copying them. */
function takeEnd(parts: readonly Bytes[], size: number): Bytes[] {
  const part = parts.at(-1)
  if (!part || size <= 0) return []
  return [...takeEnd(parts.slice(0, -1), size - part.length), part.subarray(-size)]
}

/**
 * The answer with only the last records of its list, such as the newest messages. Undefined for a short answer, or when
 * no cut works. A cut in a wrong place can't go unnoticed: the rest would have unbalanced quotes or brackets and fail
 * to parse.
 */
export function readListEnd(parts: readonly Bytes[]): unknown {
  const [first] = parts
  const size = parts.reduce((sum, { length }) => sum + length, 0)
  if (!first || size < 2 * END_BYTES) return undefined
  const head = decode([first.subarray(0, HEAD_BYTES)])
  const opening = head.slice(0, head.indexOf('[{') + 1)
  if (!opening) return undefined
  const end = decode(takeEnd(parts, END_BYTES))
  let cut = -1
  for (let tries = 0; tries < MOST_CUTS; tries++) {
    cut = end.indexOf('},{', cut + 1)
    if (cut < 0) return undefined
    try {
      return parseJson(opening + end.slice(cut + 2))
    } catch {
      // cut inside a record: try the next place
    }
  }
  return undefined
}
