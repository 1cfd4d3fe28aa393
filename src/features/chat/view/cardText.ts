import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'

const BLOCK = /<(?:div|table|section|article|details|figure|main|aside|ul|ol|form|style|script|html|body)\b/i
const HIDDEN = /<(script|style)\b[\s\S]*?<\/\1\s*>/gi
const FENCE = /```[ \t]*(?:html?)?[ \t]*\r?\n([\s\S]*?)\r?\n[ \t]*```/gi
const LINE_END = /<br\b[^>]*>|<\/(?:p|div|li|tr|h[1-6]|section|article|summary|table|ul|ol)\s*>/gi

/**
 * Agents may answer with cards made of HTML. This gives their words, a line for each block; a text without such a
 * card stays as it was written.
 */
export function readCardText(text: string): string {
  if (!BLOCK.test(text)) return text
  return text
    .replace(FENCE, (fence, body: string) => (BLOCK.test(body) ? body : fence))
    .replace(HIDDEN, '')
    .replace(LINE_END, '\n')
    .split('\n')
    .map(reduceHtmlToText)
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
