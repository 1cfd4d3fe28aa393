/** Invisible parts, which are removed with their content. Without an end, they reach to the end of the text. */
const HIDDEN: readonly (readonly [opening: RegExp, closing: RegExp])[] = [
  [/<style\b/gi, /<\/style\s*>/gi],
  [/<script\b/gi, /<\/script\s*>/gi],
  [/<!--/g, /-->/g],
]

const ENTITY = /&(nbsp|lt|gt|amp|quot|#39|apos|#\d{1,7}|#[xX][0-9a-fA-F]{1,6});/g

const SIGNS: Readonly<Record<string, string>> = {
  nbsp: ' ',
  lt: '<',
  gt: '>',
  amp: '&',
  quot: '"',
  '#39': "'",
  apos: "'",
}

/**
 * Takes linear time. A single pattern for the whole part would search the rest of the text at each opening without an
 * end, and thousands of them would block the app.
 */
function dropHidden(text: string, opening: RegExp, closing: RegExp): string {
  const isTag = opening.source.endsWith('\\b')
  let kept = ''
  let from = 0
  for (opening.lastIndex = 0; ; ) {
    const start = opening.exec(text)
    if (!start) break
    const inside = isTag ? text.indexOf('>', start.index) + 1 : opening.lastIndex
    if (inside === 0) break
    kept += `${text.slice(from, start.index)} `
    closing.lastIndex = inside
    from = closing.exec(text) ? closing.lastIndex : text.length
    opening.lastIndex = from
  }
  return kept + text.slice(from)
}

function readEntity(entity: string, name: string): string {
  const sign = SIGNS[name]
  if (sign !== undefined) return sign
  const code = /^#x/i.test(name) ? Number.parseInt(name.slice(2), 16) : Number(name.slice(1))
  const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff)
  return isCharacter ? String.fromCodePoint(code) : entity
}

/**
 * The plain text of a message, with its line breaks. The message may contain HTML from a model or an agent's author.
 */
export function htmlToExportText(stored: string): string {
  if (stored === '') return ''
  let text = stored.replace(/\r\n?/g, '\n')
  for (const [opening, closing] of HIDDEN) text = dropHidden(text, opening, closing)
  if (/```[ \t]*html\b/i.test(text)) text = text.replace(/```[ \t]*html\b[^\n]*/gi, ' ').replace(/```/g, ' ')
  // there is no complete tag after the last ">", and searching for one at each "<" would take too long
  const end = text.lastIndexOf('>') + 1
  const tagged = text
    .slice(0, end)
    .replace(/<br\s*\/?>|<\/(?:p|div|li|tr|h[1-6]|section|article|blockquote)\s*>/gi, '\n')
    .replace(/<[^>]*>/g, ' ')
  // After the tags are removed, because escaped brackets are visible text.
  return (tagged + text.slice(end))
    .replace(ENTITY, readEntity)
    .replace(/[ \t\u00a0]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
