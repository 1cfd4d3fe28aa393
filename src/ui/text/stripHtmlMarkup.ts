const KNOWN_TAG =
  /<(?:!doctype|html|head|body|style|script|div|section|article|table|span|p|br|img|details|center|font|h[1-6])\b/i

const HIDDEN_START = /<(script|style|title)\b/gi

/** Removes elements whose content isn't meant for reading, such as scripts. An element that is never closed stays. */
export function dropHiddenElements(html: string): string {
  const lower = html.replace(/[A-Z]+/g, (letters) => letters.toLowerCase())
  /**
   * Elements that aren't closed in the rest of the text. Searching again for each of them would take very long in a
   * malicious text.
   */
  const unclosed = new Set<string>()
  let words = ''
  let kept = 0
  for (const { index, 1: name = '' } of lower.matchAll(HIDDEN_START)) {
    if (index < kept || unclosed.has(name)) continue
    const closing = lower.indexOf(`</${name}`, index)
    const end = closing < 0 ? -1 : lower.indexOf('>', closing)
    if (end < 0) {
      unclosed.add(name)
      continue
    }
    words += `${html.slice(kept, index)} `
    kept = end + 1
  }
  return words + html.slice(kept)
}

const ENTITIES = [
  ['&nbsp;', ' '],
  ['&amp;', '&'],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
] as const

/** Plain text of an introduction that may be HTML; a text without known tags stays as it was written. */
export function stripHtmlMarkup(text: string): string {
  return KNOWN_TAG.test(text) ? reduceHtmlToText(text) : text
}

/** The text of an HTML fragment on one line. Only for reading: the result isn't safe as markup. */
export function reduceHtmlToText(text: string): string {
  let words = dropHiddenElements(text).replace(/<[^<>]*>/g, ' ')
  for (const [entity, sign] of ENTITIES) words = words.replaceAll(entity, sign)
  return words.replace(/\s+/g, ' ').trim()
}
