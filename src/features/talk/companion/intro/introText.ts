const MARKUP = /<(?:!doctype\b|!--|\/?[a-z][a-z0-9-]*(?:\s[^<>]*)?\/?>)/i

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }

/** Introductions are HTML or plain text. Plain text is wrapped in an element that keeps its line breaks. */
export function wrapPlainTextAsHtml(text: string): string {
  if (MARKUP.test(text)) return text
  const escaped = text.trim().replace(/[&<>]/g, (sign) => ENTITIES[sign] ?? sign)
  return `<div style="white-space:pre-wrap;padding:4px 6px">${escaped}</div>`
}
