import { memo } from 'react'
import { type ActionSegment, fitsOneLine } from '@/ui/text/actionSegments'
import { MarkdownMessage } from '@/ui/text/MarkdownMessage'
import styles from './MessageText.module.css'
import {
  looksLikeMarkdown,
  MOST_PIECES,
  splitParagraphs,
  splitTextRuns,
  stripActionBrackets,
  type TextRun,
} from './textRuns'

export interface MessageTextProps {
  text: string
  /** Shows actions as tags without their brackets. Otherwise they keep the brackets and are pale. */
  actionTags: boolean
  /** No longer part of the conversation's context. */
  isReset?: boolean
}

/** A message of role play, in which speech, emphasis and actions have their own styles. */
export const MessageText = memo(function MessageText({ text, actionTags, isReset }: MessageTextProps) {
  const className = isReset ? `${styles.text} ${styles.reset}` : styles.text
  if (looksLikeMarkdown(text))
    return (
      <div className={className}>
        <MarkdownMessage text={text} size="inherit" />
      </div>
    )
  return (
    <div className={className}>
      {splitParagraphs(text).map((segments, place) => {
        const key = `${place}`
        return <Paragraph key={key} segments={segments} actionTags={actionTags} />
      })}
    </div>
  )
})

interface ParagraphProps {
  segments: readonly ActionSegment[]
  actionTags: boolean
}

/**
 * Text that is still being written only grows at its end, so the index can be the key, and the earlier paragraphs
 * aren't rendered again.
 */
const Paragraph = memo(
  ({ segments, actionTags }: ParagraphProps) => {
    const runs = segments.map(({ text, isAction }) => (isAction ? [] : splitTextRuns(text)))
    const pieces = runs.reduce((count, { length }) => count + length, segments.length)
    if (pieces > MOST_PIECES) return <p className={styles.paragraph}>{segments.map(({ text }) => text).join('')}</p>
    return (
      <p className={styles.paragraph}>
        {segments.map(({ text, isAction }, place) => {
          const key = `${place}`
          if (!isAction) return <SpokenWords key={key} runs={runs[place] ?? []} />
          if (actionTags && fitsOneLine(text))
            return (
              <span key={key} className={styles.actionTag}>
                {stripActionBrackets(text)}
              </span>
            )
          // There is no frame, so the brackets must separate the action from speech.
          return (
            <span key={key} className={actionTags ? styles.longAction : styles.keptAction}>
              {text}
            </span>
          )
        })}
      </p>
    )
  },
  (old, now) =>
    old.actionTags === now.actionTags &&
    old.segments.length === now.segments.length &&
    old.segments.every(({ text, isAction }, place) => {
      const segment = now.segments[place]
      return text === segment?.text && isAction === segment.isAction
    }),
)

const SpokenWords = ({ runs }: { runs: readonly TextRun[] }) =>
  runs.map((run, place) => {
    const key = `${place}`
    return (
      <span key={key} className={styles[run.kind]}>
        {run.text}
      </span>
    )
  })
