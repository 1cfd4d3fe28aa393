import { parseJson } from '../json'

type Bytes = Uint8Array<ArrayBuffer>

/** What is read of a long answer: its beginning, in which the list opens, and its end. */
const [HEAD_BYTES, END_BYTES] = [1024, 32 * 1024]
/** The first cuts may fall into a list that a record has of its own. */
const MOST_CUTS = 10

const decode = (parts: readonly Bytes[]): string => {
  const decoder = new TextDecoder()
  return parts.map((part) => decoder.decode(part, { stream: true })).join('')
}

/** The last of the bytes, as they lie in their parts. */
function takeEnd(parts: readonly Bytes[], size: number): Bytes[] {
  const part = parts.at(-1)
  if (!part || size <= 0) return []
  return [...takeEnd(parts.slice(0, -1), size - part.length), part.subarray(-size)]
}

/**
 * A long answer in which only the last records of its list are left, such as the newest messages. Nothing for a short
 * one, or when it can't be cut. A cut that isn't between two records of the list makes no JSON: behind it quotes and
 * brackets no longer match, whatever people have written.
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
      // the next one may do
    }
  }
  return undefined
}
