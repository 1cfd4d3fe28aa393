const KNOWN_TAG =
  /<(?:!doctype|html|head|body|style|script|div|section|article|table|span|p|br|img|details|center|font|h[1-6])\b/i

const INVISIBLE = [
  /<script\b[\s\S]*?<\/script\s*>/gi,
  /<style\b[\s\S]*?<\/style\s*>/gi,
  /<title\b[\s\S]*?<\/title\s*>/gi,
  /<[^>]*>/g,
]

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
  let words = text
  for (const pattern of INVISIBLE) words = words.replace(pattern, ' ')
  for (const [entity, sign] of ENTITIES) words = words.replaceAll(entity, sign)
  return words.replace(/\s+/g, ' ').trim()
}
