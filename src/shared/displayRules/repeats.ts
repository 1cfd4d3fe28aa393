/** A part of a pattern that may take in any number of signs. */
export interface Repeat {
  /** What is repeated; empty for a group. */
  readonly atom: string
  /** What must stand right in front of it; empty when that can be many things. */
  readonly lead: string
}

const PART = /\\(?:[pPu]\{[^}]*\}|k<[^>]*>|.)|\[(?:\\.|[^\]\\])*\]|\((?:\?(?:[:=!]|<[=!]|<\w+>))?|\{\d+(?:,\d*)?\}|./gsu
const BLANKS: Record<string, string> = { '\\n': '\n', '\\r': '\r', '\\t': '\t' }
/** Some tens of signs can be divided in as many ways as any number of them. */
const isEndless = (part: string) => /^(?:[*+]|\{\d+,(?:\d\d+)?\})$/.test(part)

/** The signs that a part stands for; nothing when it stands for several. */
function readSign(part: string): string | undefined {
  if ([...part].length === 1) return part === '.' ? undefined : part
  return BLANKS[part] ?? (/^\\[^\p{L}\d]$/u.test(part) ? part.slice(1) : undefined)
}

export function findRepeats(pattern: string): Repeat[] {
  const repeats: Repeat[] = []
  /** Then what stands in front of something in the pattern needn't stand there in the text. */
  const isVaried = pattern.includes('|')
  const looksAround = /\(\?<?[=!]/.test(pattern)
  let lead = ''
  let last: Repeat = { atom: '', lead: '' }
  for (const [part] of pattern.matchAll(PART)) {
    if (isEndless(part)) {
      repeats.push(last)
      lead = ''
    } else if (/^\\[1-9k]/.test(part)) {
      // what a group has taken once more: that can be as long as the text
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
 * How many steps a search takes at most that finds nothing: it tries all ways to lay the pattern's repeats over the text.
 * Two in a row that take the same signs, as in ".*.*#", make a thousand million of a thousand signs.
 */
export function countSteps(repeats: readonly Repeat[], text: string, flags: string): number {
  const fold = (words: string) => (flags.includes('i') ? words.toLowerCase() : words)
  const places = repeats.map(({ lead }) => countPlaces(fold(text), fold(lead)))
  /** Ways to get as far as the next repeat. */
  let ways = places[0] ?? 0
  let steps = text.length
  for (const [index, { atom }] of repeats.entries()) {
    const run = findLongestRun(text, atom, flags)
    steps += ways * run
    ways *= Math.min(run + 1, places[index + 1] ?? 0)
  }
  return steps
}
