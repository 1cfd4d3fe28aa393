/**
 * Prepares an author's HTML for its frame. This only works on text and isn't what makes the HTML safe: the frame's
 * content policy does that. Every step takes linear time for any input. Patterns that would search the rest of the text
 * again for each match are replaced by loops.
 */
export interface AuthorContent {
  /** The HTML without its style sheets. */
  readonly body: string
  /** The author's style sheets, in their original order. */
  readonly authorCss: string
}

export interface AuthorContentOptions {
  /** The author's scripts have been reviewed and are kept. */
  scriptsAllowed: boolean
  /** For introductions: web fonts are removed, and the phone's own fonts are used instead. */
  introMode: boolean
  /** The value of 100vh. A frame is as high as its page, so a page that used the frame's height would grow forever. */
  viewportHeight?: number
}

/** Replaces whole elements, each up to its first closing tag. Elements that are never closed are kept. */
function replaceElements(text: string, names: readonly string[], replace: (inner: string) => string): string {
  const kinds = names.join('|')
  // stop at the last ">", or each unfinished closing tag would be searched until the end of the text
  const tags = text.slice(0, text.lastIndexOf('>') + 1)
  const ends = new Map(names.map((name) => [name, [...tags.matchAll(new RegExp(`</${name}(?:[\\s/][^>]*)?>`, 'gi'))]]))
  const parts: string[] = []
  let cursor = 0
  for (const open of text.matchAll(new RegExp(`<(${kinds})\\b`, 'gi'))) {
    if (open.index < cursor) continue
    const closings = ends.get((open[1] ?? '').toLowerCase()) ?? []
    while (closings[0] && closings[0].index < open.index) closings.shift()
    const [end] = closings
    if (!end) continue
    const element = text.slice(open.index, end.index)
    parts.push(text.slice(cursor, open.index), replace(element.slice(element.indexOf('>') + 1 || element.length)))
    cursor = end.index + end[0].length
  }
  return parts.join('') + text.slice(cursor)
}

/** Only searches up to the last ">", or each unfinished tag would be searched until the end of the text. */
function replaceTags(text: string, tag: RegExp, replace: (tag: string) => string): string {
  const end = text.lastIndexOf('>') + 1
  return text.slice(0, end).replace(tag, replace) + text.slice(end)
}

const drop = () => ''

export function stripActiveContent(html: string): string {
  let text = replaceElements(html, ['script'], drop)
  text = replaceTags(text, /<script\b[^>]*>/gi, drop)
  text = replaceElements(text, ['iframe', 'object', 'embed'], drop)
  text = replaceTags(text, /<(?:iframe|object|embed)\b[^>]*>/gi, drop)
  return text
    .replace(/\son\w+\s*=\s*"[^"]*"/gi, '')
    .replace(/\son\w+\s*=\s*'[^']*'/gi, '')
    .replace(/\son\w+\s*=\s*[^\s>]+/gi, '')
    .replace(/(?:href|src|action)\s*=\s*(?:["']\s*)?javascript:[^"'>]*["']?/gi, '')
}

function extractStyleBlocks(html: string): AuthorContent {
  let authorCss = ''
  const body = replaceElements(html, ['style'], (inner) => {
    authorCss += `${inner}\n`
    return ''
  })
  return { body, authorCss }
}

/** Removes web fonts, which load slowly or never. `serifFaces` maps their names to the phone's own fonts. */
function rewriteAuthorFonts({ body, authorCss }: AuthorContent, webFontHosts: readonly string[]): AuthorContent {
  const isFromWeb = (face: string) => webFontHosts.some((host) => face.toLowerCase().includes(host))
  return {
    authorCss: authorCss
      .replace(/@import\s*(?:url\([^()]*\)|(["'])[^"']*\1)[^;{}\n]*;?/gi, '')
      .replace(/@font-face\s*\{([^{}]*)\}/gi, (face, inner: string) =>
        isFromWeb(face) ? '' : `@font-face{font-display:swap;${inner}}`,
      ),
    body: replaceTags(body, /<link\b[^>]*>/gi, (link) =>
      /\bhref\s*=\s*(?:["']\s*)?(?:https?:)?\/\//i.test(link) ? '' : link,
    ),
  }
}

const VIEWPORT_HEIGHTS = /(^|[\s:,(])(-?(?:\d+(?:\.\d*)?|\.\d+))[dsl]?vh(?![\w.-])/gi

export function rewriteViewportHeightUnits(css: string): string {
  return css.replace(VIEWPORT_HEIGHTS, (found, before: string, number: string) => {
    const factor = Number(number) / 100
    if (!Number.isFinite(factor)) return found
    return `${before}${factor === 1 ? 'var(--ci-vh)' : `calc(var(--ci-vh) * ${factor})`}`
  })
}

export function prepareAuthorContent(
  html: string,
  { scriptsAllowed, introMode, viewportHeight }: AuthorContentOptions,
  webFontHosts: readonly string[] = WEB_FONT_HOSTS,
): AuthorContent {
  const parts = extractStyleBlocks(scriptsAllowed ? html : stripActiveContent(html))
  const { body, authorCss } = introMode && !scriptsAllowed ? rewriteAuthorFonts(parts, webFontHosts) : parts
  if (viewportHeight === undefined) return { body, authorCss }
  return {
    body: body.replace(
      /(\sstyle\s*=\s*)(["'])([\s\S]*?)\2/gi,
      (_, start: string, quote: string, css: string) => start + quote + rewriteViewportHeightUnits(css) + quote,
    ),
    authorCss: authorCss.replace(/\{[^{}]*\}/g, rewriteViewportHeightUnits),
  }
}

/** Hosts of the web fonts that authors often use. */
const WEB_FONT_HOSTS = ['fonts.googleapis.com', 'fonts.gstatic.com']
