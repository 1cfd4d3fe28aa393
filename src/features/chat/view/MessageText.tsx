import { memo } from 'react'
import { splitActionSegments } from '@/ui/text/actionSegments'
import { MarkdownMessage } from '@/ui/text/MarkdownMessage'
import styles from './MessageText.module.css'
import { looksLikeMarkdown, splitTextRuns, stripActionBrackets } from './textRuns'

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
    <p className={className}>
      <Spans text={text} actionTags={actionTags} />
    </p>
  )
})

/** A text only grows at its end while it is written, so a piece keeps its place and the place can be its key. */
const Spans = ({ text, actionTags }: { text: string; actionTags: boolean }) =>
  splitActionSegments(text).map(({ text: words, isAction }, place) => {
    const key = `${place}`
    if (!isAction) return <SpokenWords key={key} text={words} />
    return (
      <span key={key} className={actionTags ? styles.actionTag : styles.keptAction}>
        {actionTags ? stripActionBrackets(words) : words}
      </span>
    )
  })

const SpokenWords = ({ text }: { text: string }) =>
  splitTextRuns(text).map((run, place) => {
    const key = `${place}`
    return (
      <span key={key} className={styles[run.kind]}>
        {run.text}
      </span>
    )
  })
