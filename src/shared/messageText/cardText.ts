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

/** The words of Markdown without its signs. What is looked for has an end, so that long texts are read in linear time. */
const dropMarkdown = (text: string): string =>
  text
    .replace(/^```.*$/gm, '')
    .replace(/^ {0,3}(?:#{1,6}|[-*+]|>) +/gm, '')
    .replace(/!?\[([^\][\n]{0,200})\]\([^()\n]{0,500}\)/g, '$1')
    .replace(/(\*{1,3}|`)([^*`\n]{1,200})\1/g, '$2')
    .trim()

/** The same for a preview, which the service may have cut off in the middle of a card: nothing but words. */
export const readCardPreview = (text: string): string =>
  dropMarkdown(readCardText(BEGUN_TAG.test(text) ? closeOpenHtml(text) : text))

const readBlocks = (html: string) =>
  dropHiddenElements(html).replace(LINE_END, '\n').split('\n').map(reduceHtmlToText).join('\n')
