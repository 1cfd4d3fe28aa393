import { type CSSProperties, useEffect } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import styles from './MarkdownMessage.module.css'

interface MarkdownMessageProps {
  text: string
  /** of the message's plain words; code is one smaller */
  size?: CSSProperties['fontSize']
  /** of links and code */
  accent?: string
}

const reader = stateHolder<typeof import('./MarkdownText').MarkdownText | undefined>(undefined)
let loading = false

/**
 * Reading Markdown takes more code than a first screen should carry, so it comes with the first such message. Who
 * waits for an answer may ask for it before: until it is there all signs stand in the text.
 */
export async function loadMarkdownReader() {
  if (loading) return
  loading = true
  try {
    const { MarkdownText } = await import('./MarkdownText')
    reader.set(() => MarkdownText)
  } catch {
    // offline: the text stands as it was written, and the next message asks again
    loading = false
  }
}

/** A message that an agent wrote in Markdown. Its HTML stays text, and its links lead only to web pages. */
export function MarkdownMessage({ text, size = 14, accent = 'var(--accent-light)' }: MarkdownMessageProps) {
  const MarkdownText = useHolder(reader)
  useEffect(() => {
    if (!MarkdownText) void loadMarkdownReader()
  }, [MarkdownText])
  return (
    <div className={styles.message} style={{ fontSize: size, '--accent': accent } as CSSProperties}>
      {MarkdownText ? <MarkdownText text={text} /> : <p className={styles.plain}>{text}</p>}
    </div>
  )
}
