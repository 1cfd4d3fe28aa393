import type { CSSProperties } from 'react'
import { Icon, type IconName } from './Icon'
import styles from './IconTile.module.css'

interface IconTileProps {
  icon: IconName
  /** of the picture, with a touch of it on the tile; the accent of the place when left out */
  color?: string
  size?: number
}

/** Heads a row or a card: a picture on a rounded tile in its own color. */
export const IconTile = ({ icon, color, size = 38 }: IconTileProps) => (
  <span
    className={color ? styles.tile : styles.accent}
    style={{ '--tile': color, width: size, height: size } as CSSProperties}
  >
    <Icon name={icon} size={Math.round(size * 0.53)} />
  </span>
)
