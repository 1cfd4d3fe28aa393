export interface TextPiece {
  readonly text: string
  readonly isHit: boolean
}

/** Splits a text at each place where the words stand that were looked for. */
export function splitAtHits(text: string, query: string): TextPiece[] {
  if (query === '') return [{ text, isHit: false }]
  return text
    .split(query)
    .flatMap((plain, place) => [
      ...(place > 0 ? [{ text: query, isHit: true }] : []),
      ...(plain ? [{ text: plain, isHit: false }] : []),
    ])
}

/** How much is shown before the first hit, and in all. */
const LEAD = 30
const LONGEST = 160

/** The part of a long message that shows what was found in it. */
export function markedExcerpt(text: string, query: string): TextPiece[] {
  const start = query === '' ? 0 : text.indexOf(query)
  const fromHit = start > LEAD ? `…${text.slice(start - LEAD)}` : text
  return splitAtHits(fromHit.length > LONGEST ? `${fromHit.slice(0, LONGEST)}…` : fromHit, query)
}
