/*
 * Draws a code tile as a button whose look, label and test id follow from the tile's state.
 * TileFace is separate so that the stage card can show the same face without a button. Its flip
 * key joins id, figure and revealed state, so it also changes when a tile whose number was already
 * known is revealed.
 */
import { Painting } from '@/ui/painters/Painting'
import { TileFlip } from '@/ui/TileFlip'
import { CodeTileFacePainter } from './codePainters'
import styles from './DavinciTileView.module.css'
import type { DavinciTile } from './davinciMatch'

/** `figure` is a question mark if the number isn't known. */
export const TileFace = ({ tile, figure }: { tile: DavinciTile; figure: string }) => (
  <>
    <Painting paint={CodeTileFacePainter} inputs={{ isWhite: tile.isWhite }} />
    <TileFlip face={`${tile.id}:${figure}:${tile.isRevealed}`} duration={420}>
      <span className={styles.figure} data-unknown={figure === '?' ? '' : undefined}>
        {figure}
      </span>
    </TileFlip>
  </>
)

interface DavinciTileViewProps {
  tile: DavinciTile
  /** read out by screen readers, for example "对方密码第 2 张" */
  place: string
  isChosen: boolean
  /** the move that is being shown is about this tile */
  isFocused: boolean
  /**
   * Leaving it out disables the button and removes its test id.
   */
  onTap?: () => void
}

export function DavinciTileView({ tile, place, isChosen, isFocused, onTap }: DavinciTileViewProps) {
  // The ?? keeps a 0 as "0"; with || the lowest tile would look like an unknown one.
  const figure = String(tile.number ?? '?')
  const color = tile.isWhite ? '白色' : '黑色'
  return (
    <button
      type="button"
      className={styles.tile}
      disabled={!onTap}
      aria-label={`${place}，${color}${figure === '?' ? '暗牌' : figure}${tile.isRevealed ? '，已公开' : ''}`}
      aria-pressed={isChosen}
      data-white={tile.isWhite ? '' : undefined}
      data-look={isFocused ? 'focused' : isChosen ? 'chosen' : tile.isRevealed ? 'revealed' : undefined}
      data-testid={onTap ? 'davinci-target' : undefined}
      onClick={onTap}
    >
      <TileFace tile={tile} figure={figure} />
      <small>{tile.isWhite ? 'W' : 'B'}</small>
      {tile.isPending && <i />}
    </button>
  )
}
