/** A part of a message: text, or HTML that an agent has written as a card. */
export interface HtmlSegment {
  readonly text: string
  readonly isHtml: boolean
}

const FENCE = '```'

/** The number of cached results. Messages are rendered often, and each text only needs to be split once. */
const MOST_KEPT = 256
const kept = new Map<string, readonly HtmlSegment[]>()

/** Splits a message into text and HTML. Text without HTML gives a single segment. */
export function splitHtmlSegments(text: string): readonly HtmlSegment[] {
  if (!text.includes('<') && !text.includes(FENCE)) return [{ text, isHtml: false }]
  const segments = kept.get(text) ?? splitAnew(text)
  kept.delete(text)
  kept.set(text, segments)
  for (const oldest of kept.keys()) if (kept.size > MOST_KEPT) kept.delete(oldest)
  return segments
}

function splitAnew(text: string): readonly HtmlSegment[] {
  const { segments, code } = splitFences(text)
  return segments ?? splitElements(text, code)
}

/** Collects segments from left to right. Blank text between them is dropped. */
function collector(text: string) {
  const segments: HtmlSegment[] = []
  let cursor = 0
  const addWords = (end: number) => {
    const words = text.slice(cursor, end)
    if (words.trim()) segments.push({ text: words, isHtml: false })
  }
  return {
    addHtml(start: number, end: number, html: string) {
      addWords(start)
      segments.push({ text: html, isHtml: true })
      cursor = end
    },
    finish(): HtmlSegment[] | undefined {
      if (!segments.some(({ isHtml }) => isHtml)) return undefined
      addWords(text.length)
      return segments
    },
  }
}

const HTML_WORDS = ['<html', '<body', '<div', '<table']

function isHtmlFence(language: string, body: string): boolean {
  if (language) return ['html', 'htm'].includes(language.toLowerCase())
  const lower = body.toLowerCase()
  return HTML_WORDS.some((word) => lower.includes(word))
}

interface Range {
  readonly start: number
  readonly end: number
}

/** Finds code blocks with HTML. `code` contains the ranges of other code blocks, which stay part of the text. */
function splitFences(text: string): { segments?: HtmlSegment[]; code: Range[] } {
  const code: Range[] = []
  if (!text.includes(FENCE)) return { code }
  const found = collector(text)
  const starts = [0]
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) starts.push(at + 1)
  const lineAt = (line: number) => text.slice(starts[line], starts[line + 1] ?? text.length)
  const isClosing = (line: number) => lineAt(line).trimStart().startsWith(FENCE)

  let resumeAt = 0
  let closing = 0
  for (let line = 0; line < starts.length; line++) {
    const start = Math.max(starts[line] ?? 0, resumeAt)
    const rest = text.slice(start, starts[line + 1] ?? text.length)
    // nothing but the name of a language may follow on the line, so only its last fence can open a block
    const place = rest.lastIndexOf(FENCE)
    const language = rest.slice(place + FENCE.length).trim()
    if (place < 0 || !/^[a-z]*$/i.test(language)) continue
    closing = Math.max(closing, line + 2)
    while (closing < starts.length && !isClosing(closing)) closing++
    if (closing >= starts.length) break
    const closingStart = starts[closing] ?? 0
    const end = text.indexOf(FENCE, closingStart) + FENCE.length
    const body = text.slice(starts[line + 1], closingStart).replace(/\r?\n$/, '')
    if (isHtmlFence(language, body)) found.addHtml(start + place, end, body)
    else code.push({ start: start + place, end })
    resumeAt = end
    // the rest of the closing line may open the next block
    line = closing - 1
  }
  return { segments: found.finish(), code }
}

const BLOCK_TAGS = new Set('div table section article details figure main aside ul ol form style script'.split(' '))

const lowerAscii = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase())

const isTagEnd = (sign: string | undefined) => sign === '>' || (sign !== undefined && /\s/.test(sign))

/** Finds HTML elements outside of code. If one of them is never closed, the whole message counts as text. */
function splitElements(text: string, code: readonly Range[]): readonly HtmlSegment[] {
  const asWords = [{ text, isHtml: false }]
  const lower = lowerAscii(text)
  const found = collector(text)
  // also matches inline code, to skip it
  const name = /`[^`\n]+`|<([a-z][a-z\d]*)/g
  let nextCode = 0
  for (let match = name.exec(lower); match; match = name.exec(lower)) {
    const tag = match[1]
    while ((code[nextCode]?.end ?? text.length) <= match.index) nextCode++
    const around = code[nextCode]
    if (around && around.start <= match.index) {
      name.lastIndex = around.end
      continue
    }
    if (!tag || !isTagEnd(lower[name.lastIndex])) continue
    const opened = lower.indexOf('>', name.lastIndex)
    if (opened < 0) break
    name.lastIndex = opened + 1
    if (!BLOCK_TAGS.has(tag)) continue
    const end = findElementEnd(lower, tag, opened + 1)
    if (end < 0) return asWords
    found.addHtml(match.index, end, text.slice(match.index, end))
    name.lastIndex = end
  }
  return joinNeighbours(found.finish() ?? asWords)
}

/** Returns the end of the element whose opening tag ends at `from`, or -1 if it is never closed. */
function findElementEnd(lower: string, tag: string, from: number): number {
  const closing = `</${tag}>`
  if (tag === 'style' || tag === 'script') {
    const at = lower.indexOf(closing, from)
    return at < 0 ? at : at + closing.length
  }
  const opening = `<${tag}`
  let depth = 1
  for (let at = lower.indexOf('<', from); at >= 0; at = lower.indexOf('<', at + 1)) {
    if (lower.startsWith(closing, at)) {
      depth--
      if (depth === 0) return at + closing.length
    } else if (lower.startsWith(opening, at) && isTagEnd(lower[at + opening.length])) {
      const opened = lower.indexOf('>', at)
      if (opened < 0) return opened
      depth++
      at = opened
    }
  }
  return -1
}

/** Joins adjacent elements to one card. */
function joinNeighbours(segments: readonly HtmlSegment[]): readonly HtmlSegment[] {
  const joined: HtmlSegment[] = []
  for (const segment of segments) {
    const last = joined.at(-1)
    if (last?.isHtml && segment.isHtml) joined.splice(-1, 1, { text: `${last.text}\n${segment.text}`, isHtml: true })
    else joined.push(segment)
  }
  return joined
}
