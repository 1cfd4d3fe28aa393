import { dropHiddenElements, reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import { splitHtmlSegments } from './htmlSegments'
import { closeOpenHtml } from './openHtml'

const LINE_END = /<br\b[^<>]*>|<\/(?:p|div|li|tr|h[1-6]|section|article|summary|table|ul|ol)\s*>/gi

/** Agents may answer with cards made of HTML. This gives their words, a line for each block; the rest stays as it is. */
export function readCardText(text: string): string {
  const segments = splitHtmlSegments(text)
  if (!segments.some(({ isHtml }) => isHtml)) return text
  return segments
    .map((segment) => (segment.isHtml ? readBlocks(segment.text) : segment.text.trim()))
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

const BEGUN_TAG = /<(?:[a-z][^<>]*>|[a-z/!][^<>]*$)/i

/** The same for a preview, which the service may have cut off in the middle of a card. */
export const readCardPreview = (text: string): string => readCardText(BEGUN_TAG.test(text) ? closeOpenHtml(text) : text)

const readBlocks = (html: string) =>
  dropHiddenElements(html).replace(LINE_END, '\n').split('\n').map(reduceHtmlToText).join('\n')
