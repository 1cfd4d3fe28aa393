import { dropHiddenElements, reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import { splitHtmlSegments } from './htmlSegments'
import { closeOpenHtml } from './openHtml'

const LINE_END = /<br\b[^<>]*>|<\/(?:p|div|li|tr|h[1-6]|section|article|summary|table|ul|ol)\s*>/gi

/** Converts the HTML cards in an agent's message to text, with a line for each block. The rest stays as it is. */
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

/** Removes Markdown syntax. The patterns limit their lengths, so that long texts take linear time. */
const dropMarkdown = (text: string): string =>
  text
    .replace(/^```.*$/gm, '')
    .replace(/^ {0,3}(?:#{1,6}|[-*+]|>) +/gm, '')
    .replace(/!?\[([^\][\n]{0,200})\]\([^()\n]{0,500}\)/g, '$1')
    .replace(/(\*{1,3}|`)([^*`\n]{1,200})\1/g, '$2')
    .trim()

/** For previews in lists, which the service may have cut off inside a card. Also removes Markdown. */
export const readCardPreview = (text: string): string =>
  dropMarkdown(readCardText(BEGUN_TAG.test(text) ? closeOpenHtml(text) : text))

const readBlocks = (html: string) =>
  dropHiddenElements(html).replace(LINE_END, '\n').split('\n').map(reduceHtmlToText).join('\n')
