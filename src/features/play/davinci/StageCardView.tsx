/*
 * Shows the stage card with its tile if it has one, and with its icon otherwise. A guessed number
 * appears as a chip whenever it is defined, including 0.
 */
import { accentStyle } from '@/ui/accent'
import { Icon } from '@/ui/Icon'
import { TileFace } from './DavinciTileView'
import styles from './StageCardView.module.css'
import type { StageCard } from './stageCards'

/** Describes one step of a move, between the two hands. */
export function StageCardView({ card }: { card: StageCard }) {
  // The tile's own number comes before the guessed one, and showFace guards both. A guess of 7 on
  // a hidden tile thus shows "?" until showFace is set, though the chip already says 7.
  const { title, headline, detail, accent, icon, tile, showFace, number } = card
  return (
    <div className={styles.card} style={accentStyle(accent)} role="status" data-testid="davinci-stage">
      {tile ? (
        <span className={styles.tile} data-white={tile.isWhite ? '' : undefined}>
          <TileFace tile={tile} figure={String((showFace ? (tile.number ?? number) : undefined) ?? '?')} />
          <small>{tile.isWhite ? 'WHITE' : 'BLACK'}</small>
        </span>
      ) : (
        <span className={styles.icon}>
          <Icon name={icon} size={30} />
        </span>
      )}
      <div className={styles.words}>
        <p className={styles.chips}>
          <span>{title}</span>
          {number !== undefined && <span>报数 {number}</span>}
        </p>
        <strong>{headline}</strong>
        <p className={styles.detail}>{detail}</p>
      </div>
    </div>
  )
}
