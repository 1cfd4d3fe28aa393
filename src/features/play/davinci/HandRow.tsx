import { useEffect, useRef } from 'react'
import { DavinciTileView } from './DavinciTileView'
import type { Hand } from './davinciMatch'
import styles from './HandRow.module.css'

interface HandRowProps {
  label: string
  tiles: Hand
  chosenId?: string
  focusId: string | undefined
  /** only set while hidden tiles can be selected */
  onPick?: (tileId: string) => void
}

/** One player's tiles, with the position of the one that the current move is about. */
export function HandRow({ label, tiles, chosenId, focusId, onPick }: HandRowProps) {
  const place = tiles.findIndex(({ id }) => id === focusId) + 1
  const row = useRef<HTMLUListElement>(null)
  // a long hand is wider than the screen, so scroll to the tile
  useEffect(() => {
    const tile = place > 0 ? row.current?.children[place - 1] : undefined
    void tile?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'center' })
  }, [place])
  return (
    <section>
      <h2 className={styles.label}>
        {label}
        {place > 0 && <span>第 {place} 位</span>}
      </h2>
      <ul ref={row} className={styles.tiles}>
        {tiles.map((tile, index) => (
          <li key={tile.id}>
            <DavinciTileView
              tile={tile}
              place={`${label}第 ${index + 1} 张`}
              isChosen={tile.id === chosenId}
              isFocused={tile.id === focusId}
              onTap={onPick && !tile.isRevealed ? () => onPick(tile.id) : undefined}
            />
          </li>
        ))}
      </ul>
    </section>
  )
}
