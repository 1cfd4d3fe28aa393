/** A part of a pattern that can match any number of characters. */
export interface Repeat {
  /** What is repeated; empty for a group. */
  readonly atom: string
  /** The text that must be directly in front of it; empty if that can vary. */
  readonly lead: string
}

const PART = /\\(?:[pPu]\{[^}]*\}|k<[^>]*>|.)|\[(?:\\.|[^\]\\])*\]|\((?:\?(?:[:=!]|<[=!]|<\w+>))?|\{\d+(?:,\d*)?\}|./gsu
const BLANKS: Record<string, string> = { '\\n': '\n', '\\r': '\r', '\\t': '\t' }
/** Limits of ten or more also count as endless, because they allow almost as many ways to divide a text. */
const isEndless = (part: string) => /^(?:[*+]|\{\d+,(?:\d\d+)?\})$/.test(part)

/** The character that a part stands for; undefined if it can be several. */
function readSign(part: string): string | undefined {
  if ([...part].length === 1) return part === '.' ? undefined : part
  return BLANKS[part] ?? (/^\\[^\p{L}\d]$/u.test(part) ? part.slice(1) : undefined)
}

export function findRepeats(pattern: string): Repeat[] {
  const repeats: Repeat[] = []
  /** With alternatives, the text in front of a part can differ from what is in front of it in the pattern. */
  const isVaried = pattern.includes('|')
  const looksAround = /\(\?<?[=!]/.test(pattern)
  let lead = ''
  let last: Repeat = { atom: '', lead: '' }
  for (const [part] of pattern.matchAll(PART)) {
    if (isEndless(part)) {
      repeats.push(last)
      lead = ''
    } else if (/^\\[1-9k]/.test(part)) {
      // a back-reference can be as long as the text
      repeats.push({ atom: '', lead })
      lead = ''
    } else if (part === '?' || part.startsWith('{')) lead = ''
    else if (part === ')') {
      last = { atom: '', lead: '' }
      if (looksAround) lead = ''
    } else if (!part.startsWith('(') && part !== '^' && part !== '$') {
      last = { atom: part, lead }
      const sign = readSign(part)
      lead = sign === undefined || isVaried ? '' : lead + sign
    }
  }
  return repeats
}

function countPlaces(text: string, lead: string): number {
  if (!lead) return text.length
  let count = 0
  for (let at = text.indexOf(lead); at >= 0; at = text.indexOf(lead, at + 1)) count++
  return count
}

function findLongestRun(text: string, atom: string, flags: string): number {
  if (!atom) return text.length
  const runs = text.match(new RegExp(`${atom}+`, flags.includes('g') ? flags : `${flags}g`)) ?? []
  return runs.reduce((longest, run) => Math.max(longest, run.length), 0)
}

/**
 * Returns the greatest number of steps that a search without a result can take: it tries all ways to divide the text
 * among the pattern's repeats. If two repeats in a row match the same characters, as in ".*.*#", a thousand characters
 * can take a thousand million steps.
 */
export function countSteps(repeats: readonly Repeat[], text: string, flags: string): number {
  const fold = (words: string) => (flags.includes('i') ? words.toLowerCase() : words)
  const places = repeats.map(({ lead }) => countPlaces(fold(text), fold(lead)))
  /** The number of ways to get to the next repeat. */
  let ways = places[0] ?? 0
  let steps = text.length
  for (const [index, { atom }] of repeats.entries()) {
    const run = findLongestRun(text, atom, flags)
    steps += ways * run
    ways *= Math.min(run + 1, places[index + 1] ?? 0)
  }
  return steps
}
