import { type ActionSegment, splitActionSegments } from '@/ui/text/actionSegments'

export type RunKind = 'plain' | 'quote' | 'emphasis'

/** A part of a message. Quotes keep their marks, but the asterisks of emphasis are removed. */
export interface TextRun {
  readonly kind: RunKind
  readonly text: string
}

/** Browsers need seconds to lay out more pieces than this, so such a paragraph is shown without styles. */
export const MOST_PIECES = 500

const CLOSING: Record<string, string> = { '“': '”', '「': '」', '『': '』', '"': '"' }

type Search = (sign: string, from: number) => number

/**
 * `indexOf` for positions that only increase. It keeps the last results, so that thousands of unclosed marks still take
 * linear time.
 */
function searchForward(text: string): Search {
  const found = new Map<string, { from: number; at: number }>()
  return (sign, from) => {
    const last = found.get(sign)
    if (last && last.from <= from && (last.at < 0 || last.at >= from)) return last.at
    const at = text.indexOf(sign, from)
    found.set(sign, { from, at })
    return at
  }
}

/** Returns the end of the quote that begins at `start`, or 0 if it isn't closed. */
function findQuoteEnd(text: string, start: number, find: Search): number {
  const closing = CLOSING[text[start] as string]
  if (!closing) return 0
  // the second of two adjacent straight quotes doesn't close the first
  const first = closing === '"' && text[start + 1] === '"' ? start + 2 : start + 1
  const end = find(closing, first)
  if (end < 0) return 0
  const blankLine = find('\n\n', start + 1)
  return blankLine >= 0 && blankLine < end ? 0 : end + 1
}

/** Finds speech in quotation marks and words between asterisks. */
export function splitTextRuns(text: string): readonly TextRun[] {
  const runs: TextRun[] = []
  const find = searchForward(text)
  let pending = 0
  let at = 0
  const add = (kind: RunKind, content: string, end: number) => {
    if (pending < at) runs.push({ kind: 'plain', text: text.slice(pending, at) })
    runs.push({ kind, text: content })
    pending = end
    at = end
  }
  while (at < text.length) {
    const quoteEnd = findQuoteEnd(text, at, find)
    if (quoteEnd > 0) {
      add('quote', text.slice(at, quoteEnd), quoteEnd)
      continue
    }
    if (text[at] === '*') {
      const marker = text[at + 1] === '*' ? '**' : '*'
      const start = at + marker.length
      const end = find(marker, start)
      const lineEnd = find('\n', start)
      if (end > start && (lineEnd < 0 || lineEnd > end)) {
        add('emphasis', text.slice(start, end), end + marker.length)
        continue
      }
    }
    at++
  }
  if (pending < text.length) runs.push({ kind: 'plain', text: text.slice(pending) })
  return runs
}

/** Splits text after blank lines, but not inside actions, because their brackets belong together. */
export function splitParagraphs(text: string): readonly (readonly ActionSegment[])[] {
  const paragraphs: ActionSegment[][] = [[]]
  for (const segment of splitActionSegments(text)) {
    const pieces = segment.isAction ? [segment.text] : segment.text.split(/(?<=\n\n)(?!\n)/)
    for (const [place, piece] of pieces.entries()) {
      if (place > 0) paragraphs.push([])
      if (piece) paragraphs.at(-1)?.push({ text: piece, isAction: segment.isAction })
    }
  }
  return paragraphs
}

/** "（转身）" → "转身". Empty brackets and brackets that don't match stay. */
export function stripActionBrackets(text: string): string {
  const isPair = (text.startsWith('（') && text.endsWith('）')) || (text.startsWith('(') && text.endsWith(')'))
  const inner = text.slice(1, -1)
  return isPair && inner.trim() ? inner : text
}

// These patterns must take linear time, because anybody can write the text.
const MARKDOWN = new RegExp(
  [
    /(^|\n)\s{0,3}#{1,6}\s/,
    /(^|\n)\s{0,3}[-*+]\s+\S/,
    /(^|\n)\s{0,3}\d+\.\s+\S/,
    /(^|\n)\s{0,3}>\s/,
    /(^|\n)\s{0,3}(-{3,}|\*{3,})[^\S\n]*(\n|$)/,
    /```/,
    /`[^`\n]+`/,
    /\[[^[\]\n]+\]\([^()\n]+\)/,
    /(^|\n)[^\S\n]*\|.*\|[^\S\n]*(\n|$)/,
  ]
    .map((pattern) => pattern.source)
    .join('|'),
  'm',
)

export const looksLikeMarkdown = (text: string): boolean => text.length > 12 && MARKDOWN.test(text)
