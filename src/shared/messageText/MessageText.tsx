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
  /** What stands in brackets becomes a tag without them; otherwise it keeps them and turns pale. */
  actionTags: boolean
  /** No longer part of the conversation's context. */
  isReset?: boolean
}

/** A message as role play is written: speech, stress and actions each have their own look. */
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
 * A text only grows at its end while it is written, so a piece keeps its place and the place can be its key. What
 * stands before the last paragraph is neither drawn nor measured again.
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
          // Without a frame only the brackets part it from the speech beside it.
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
