import type { CSSProperties } from 'react'
import { Icon, type IconName } from './Icon'
import styles from './IconTile.module.css'

interface IconTileProps {
  icon: IconName
  /** of the picture; the tile has a touch of it */
  color: string
  size?: number
}

/** Heads a row or a card: a picture on a rounded tile in its own color. */
export const IconTile = ({ icon, color, size = 38 }: IconTileProps) => (
  <span className={styles.tile} style={{ '--tile': color, width: size, height: size } as CSSProperties}>
    <Icon name={icon} size={Math.round(size * 0.53)} />
  </span>
)
