import { type CSSProperties, useEffect } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import styles from './MarkdownMessage.module.css'

interface MarkdownMessageProps {
  text: string
  /** the font size of normal text; code is one smaller */
  size?: CSSProperties['fontSize']
  /** the color of links and code */
  accent?: string
}

const reader = stateHolder<typeof import('./MarkdownText').MarkdownText | undefined>(undefined)
let loading = false

/**
 * Loads the Markdown parser with the first message that needs it, because it is too large for the first screen. Call it
 * early while waiting for an answer: otherwise the message first appears unformatted.
 */
export async function loadMarkdownReader() {
  if (loading) return
  loading = true
  try {
    const { MarkdownText } = await import('./MarkdownText')
    reader.set(() => MarkdownText)
  } catch {
    // offline: the text is shown as it was written, and the next message tries again
    loading = false
  }
}

/** A message in Markdown. HTML in it is shown as text, and links only lead to web pages. */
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
