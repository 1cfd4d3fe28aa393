const KNOWN_TAG =
  /<(?:!doctype|html|head|body|style|script|div|section|article|table|span|p|br|img|details|center|font|h[1-6])\b/i

const HIDDEN_START = /<(script|style|title)\b/gi

/** Takes out what the elements hold that nobody reads. One that is never closed stays. */
export function dropHiddenElements(html: string): string {
  const lower = html.replace(/[A-Z]+/g, (letters) => letters.toLowerCase())
  /** Of these no further one is closed: looking again for each would take for ever in a text made for that. */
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

/** The words of a text that is known to be HTML, on one line. For reading only: the result is not safe markup. */
export function reduceHtmlToText(text: string): string {
  let words = dropHiddenElements(text).replace(/<[^<>]*>/g, ' ')
  for (const [entity, sign] of ENTITIES) words = words.replaceAll(entity, sign)
  return words.replace(/\s+/g, ' ').trim()
}
