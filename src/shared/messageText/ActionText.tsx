import type { CSSProperties } from 'react'
import { fitsOneLine, splitActionSegments } from '@/ui/text/actionSegments'
import styles from './ActionText.module.css'
import { MOST_PIECES } from './textRuns'

export interface ActionTextProps {
  readonly text: string
  /** CSS colors of what stands in brackets. */
  readonly actionColor: string
  readonly actionBackground?: string
  readonly align?: CSSProperties['textAlign']
}

/** A text in the style of its surroundings, in which actions in brackets stand out. */
export function ActionText({ text, actionColor, actionBackground, align }: ActionTextProps) {
  const parted = splitActionSegments(text)
  const segments = parted.length <= MOST_PIECES ? parted : [{ text, isAction: false }]
  return (
    <p className={styles.text} style={{ textAlign: align }}>
      {segments.map(({ text: piece, isAction }, place) => {
        // a text grows only at its end while it is written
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
