import { lexer, type Token } from 'marked'

const read = (text: string): Token[] => lexer(text, { gfm: true, breaks: true })

/** "[name]: address" gives links anywhere in the text their address, also those that stand before it. */
const GIVES_ADDRESSES = /^ {0,3}\[[^\]\n]+\]:/m

/** The last block may still grow, and its first signs may turn out to go on with the one before. */
const OPEN_BLOCKS = 2

/** Where the last few blocks begin; nothing when what was read doesn't add up to the text. */
function findOpenPart(tokens: readonly Token[], text: string): { index: number; at: number } | undefined {
  if (tokens.reduce((length, { raw }) => length + raw.length, 0) !== text.length) return undefined
  let index = tokens.length
  let at = text.length
  for (let blocks = 0; blocks < OPEN_BLOCKS && index > 0; ) {
    index--
    at -= tokens[index]?.raw.length ?? 0
    if (tokens[index]?.type !== 'space') blocks++
  }
  return { index, at }
}

/**
 * Reads a Markdown text that grows at its end, as a reply does while it is written: blocks that are finished are neither
 * read again nor new objects. Any other change is read from the start.
 */
export function createMarkdownReader() {
  let known = ''
  let tokens: readonly Token[] = []
  /** The finished blocks, and where the rest of the text begins. */
  let finished: readonly Token[] = []
  let start = 0

  return (written: string): readonly Token[] => {
    const text = written.replace(/\r\n?/g, '\n')
    if (text === known) return tokens
    if (!text.startsWith(known)) {
      finished = []
      start = 0
    }
    known = text
    const rest = text.slice(start)
    if (GIVES_ADDRESSES.test(rest)) {
      finished = []
      start = 0
      tokens = read(text)
      return tokens
    }
    const fresh = read(rest)
    tokens = [...finished, ...fresh]
    const open = findOpenPart(fresh, rest)
    if (open) {
      finished = [...finished, ...fresh.slice(0, open.index)]
      start += open.at
    }
    return tokens
  }
}
