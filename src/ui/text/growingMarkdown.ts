import { Lexer, type Token, type TokensList } from 'marked'

/** A part that can't be read; it stands as it was written. */
export const AS_WRITTEN = 'as-written'

/** Browsers take a second for the lines of three thousand pieces, and nine times as long for thrice as many. */
const MOST_PIECES = 500

/** Nobody writes lists in lists, or stress in stress, as deep as this. */
const DEEPEST = 50

/**
 * Strangers write what it reads, and a short text can ask for thousands of levels or for a table of a million empty cells.
 * It gives up on those before they cost anything.
 */
class CarefulLexer extends Lexer {
  private depth = 0
  private pieces = 0
  private mostPieces = 0

  override lex(text: string) {
    this.mostPieces = text.length
    return super.lex(text)
  }

  override blockTokens(...given: Parameters<Lexer['blockTokens']>) {
    return this.goDeeper(() => super.blockTokens(...given) as TokensList)
  }

  override inlineTokens(...given: Parameters<Lexer['inlineTokens']>) {
    const pieces = this.goDeeper(() => super.inlineTokens(...given))
    // changed in place: the block that they belong to holds this very list
    if (pieces.length > MOST_PIECES) pieces.splice(0, pieces.length, { type: AS_WRITTEN, raw: given[0] })
    return pieces
  }

  override inline(...given: Parameters<Lexer['inline']>) {
    // each cell of a table is one, whether the text has anything for it or not
    if (++this.pieces > this.mostPieces) throw new RangeError('more pieces than signs')
    return super.inline(...given)
  }

  private goDeeper<T>(read: () => T): T {
    if (++this.depth > DEEPEST) throw new RangeError('nested too deeply')
    const result = read()
    this.depth--
    return result
  }
}

function read(text: string): Token[] {
  try {
    return new CarefulLexer({ gfm: true, breaks: true }).lex(text)
  } catch {
    return [{ type: AS_WRITTEN, raw: text }]
  }
}

/** "[name]: address", also in a quote or a list, gives links anywhere in the text their address, also those that stand before it. */
const GIVES_ADDRESSES = /^[ \t>*+\-\d.)]*\[[^\]\n]+\]:/m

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
