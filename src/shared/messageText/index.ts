export { ActionText, type ActionTextProps } from './ActionText'
export { type HtmlSegment, splitHtmlSegments } from './htmlSegments'
export { MessageText, type MessageTextProps } from './MessageText'
export { looksLikeMarkdown, type RunKind, splitTextRuns, stripActionBrackets, type TextRun } from './textRuns'
