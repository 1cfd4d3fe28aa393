/*
 * Draws text pieces in order and puts hits into `mark` elements, which `MessageContextPage` looks
 * up for scrolling.
 */
import styles from './MarkedText.module.css'
import type { TextPiece } from './markedText'

/** Highlights the matches in a text. */
export const MarkedText = ({ pieces }: { pieces: readonly TextPiece[] }) =>
  pieces.map(({ text, isHit }, place) => {
    const key = `${place}`
    return isHit ? (
      <mark key={key} className={styles.hit}>
        {text}
      </mark>
    ) : (
      text
    )
  })
