import type { CSSProperties } from 'react'
import { builtInStickerPlace } from '@/shared/microChat/records/sticker'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './StickerPicture.module.css'

interface StickerPictureProps {
  id: string
  src: string
  /** Read by screen readers. Empty if an element around the picture has the name. */
  name: string
  fit?: 'cover' | 'contain'
}

/** Columns of the picture that contains the app's own stickers. */
const COLUMNS = 7

/** A sticker at any size. Those that ship with the app are all in one picture. */
export function StickerPicture({ id, src, name, fit = 'contain' }: StickerPictureProps) {
  const index = builtInStickerPlace(id)
  if (index >= 0) {
    const tile = { '--column': index % COLUMNS, '--row': Math.floor(index / COLUMNS) } as CSSProperties
    return <span className={styles.drawing} style={tile} {...(name && { role: 'img', 'aria-label': name })} />
  }
  const broken = (
    <span className={styles.broken}>
      <Icon name="broken_image" size={24} color="#b1b8c4" />
    </span>
  )
  return <CachedImageView src={src} fit={fit} alt={name} errorView={broken} />
}
