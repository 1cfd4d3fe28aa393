import type { CSSProperties } from 'react'
import { fitsOneLine, splitActionSegments } from '@/ui/text/actionSegments'
import styles from './ActionText.module.css'
import { MOST_PIECES } from './textRuns'

export interface ActionTextProps {
  readonly text: string
  /** The CSS color of actions, which are in brackets. */
  readonly actionColor: string
  readonly actionBackground?: string
  readonly align?: CSSProperties['textAlign']
}

/** Text with highlighted actions, which are in brackets. All other styles are inherited. */
export function ActionText({ text, actionColor, actionBackground, align }: ActionTextProps) {
  const parted = splitActionSegments(text)
  const segments = parted.length <= MOST_PIECES ? parted : [{ text, isAction: false }]
  return (
    <p className={styles.text} style={{ textAlign: align }}>
      {segments.map(({ text: piece, isAction }, place) => {
        // text that is still being written only grows at its end, so the index can be the key
        const key = `${place}`
        if (!isAction) return piece
        const background = fitsOneLine(piece) ? actionBackground : undefined
        return (
          <em
            key={key}
            className={styles.action}
            style={{ color: actionColor, background }}
            data-tinted={background && ''}
          >
            {piece}
          </em>
        )
      })}
    </p>
  )
}
