export interface TextPiece {
  readonly text: string
  readonly isHit: boolean
}

/** Splits a text into the matches of the query and the parts between them. */
export function splitAtHits(text: string, query: string): TextPiece[] {
  if (query === '') return [{ text, isHit: false }]
  return text
    .split(query)
    .flatMap((plain, place) => [
      ...(place > 0 ? [{ text: query, isHit: true }] : []),
      ...(plain ? [{ text: plain, isHit: false }] : []),
    ])
}

/** The number of characters before the first match, and in total. */
const LEAD = 30
const LONGEST = 160

/** Shortens a long message to the part around the first match. */
export function markedExcerpt(text: string, query: string): TextPiece[] {
  const start = query === '' ? 0 : text.indexOf(query)
  const fromHit = start > LEAD ? `…${text.slice(start - LEAD)}` : text
  return splitAtHits(fromHit.length > LONGEST ? `${fromHit.slice(0, LONGEST)}…` : fromHit, query)
}
