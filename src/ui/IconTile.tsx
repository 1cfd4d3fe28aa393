import type { CSSProperties } from 'react'
import { Icon, type IconName } from './Icon'
import styles from './IconTile.module.css'

interface IconTileProps {
  icon: IconName
  /** the icon's color, which also tints the tile; the surrounding accent when left out */
  color?: string
  size?: number
}

/** An icon on a rounded tile in its own color, at the start of a row or card. */
export const IconTile = ({ icon, color, size = 38 }: IconTileProps) => (
  <span
    className={color ? styles.tile : styles.accent}
    style={{ '--tile': color, width: size, height: size } as CSSProperties}
  >
    <Icon name={icon} size={Math.round(size * 0.53)} />
  </span>
)
