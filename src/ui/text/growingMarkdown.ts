import { Lexer, type Token, type TokensList } from 'marked'

/** The type of a part that couldn't be parsed and is shown as it was written. */
export const AS_WRITTEN = 'as-written'

/**
 * The most inline pieces in one block. Browsers need a second to break 3000 pieces into lines, and nine seconds for
 * three times as many.
 */
const MOST_PIECES = 500

/** The deepest nesting of lists and emphasis. Nobody needs more. */
const DEEPEST = 50

/**
 * A parser that is safe for texts of strangers: a short text can ask for thousands of levels, or for a table with a
 * million empty cells. It stops before such a text costs much time.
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
    // changed in place, because the block refers to this list
    if (pieces.length > MOST_PIECES) pieces.splice(0, pieces.length, { type: AS_WRITTEN, raw: given[0] })
    return pieces
  }

  override inline(...given: Parameters<Lexer['inline']>) {
    // every cell of a table counts, even if it is empty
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

/**
 * "[name]: address", also inside quotes and lists. It defines an address for links anywhere in the text, even above it.
 */
const GIVES_ADDRESSES = /^[ \t>*+\-\d.)]*\[[^\]\n]+\]:/m

/** The last blocks are parsed again, because new text may continue them. */
const OPEN_BLOCKS = 2

/** Where the last blocks begin; undefined when the tokens don't add up to the text. */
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
 * Parses a Markdown text that grows at its end, such as a reply that is being written. Finished blocks aren't parsed
 * again and stay the same objects. After any other change the whole text is parsed.
 */
export function createMarkdownReader() {
  let known = ''
  let tokens: readonly Token[] = []
  /** The finished blocks, and the position where the rest of the text begins. */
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
