/*
 * Shows a post's pictures as a grid of tiles, and nothing if there are none. PostPictures decides
 * how many tiles there are and whether they can be tapped, and Tile draws one picture with a
 * replacement for failed loads.
 */
import { accentStyle } from '@/ui/accent'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import styles from './PostPictures.module.css'

const MOST_TILES = 9
const ZOOM = { min: 0.8, max: 4 }

interface PostPicturesProps {
  images: readonly string[]
  canOpen?: boolean
  /** the color of pictures that can't be loaded */
  accent?: string
}

/**
 * Shows the first nine pictures. In lists they can't be opened, because a tap opens the post. Elsewhere the viewer
 * shows all of them.
 */
export function PostPictures({ images, canOpen, accent }: PostPicturesProps) {
  if (images.length === 0) return null
  // The tiles are the start of the full list, so a tile's place is also its place in the viewer.
  // With 12 pictures, the ninth tile opens the viewer at 8, and the last three can be reached from
  // there.
  const open = (place: number) => void openImageViewer(images, place, { zoom: ZOOM, position: 'title' })
  // data-count is 1 for one picture, 2 for two or four, and 3 for three or for five and more.
  return (
    <span
      className={styles.grid}
      data-count={images.length === 1 ? 1 : images.length === 2 || images.length === 4 ? 2 : 3}
      data-open={canOpen ? '' : undefined}
    >
      {images.slice(0, MOST_TILES).map((url, place) => (
        <Tile
          key={url}
          url={url}
          accent={accent}
          label={`第 ${place + 1} 张图片`}
          onTap={canOpen && (() => open(place))}
        />
      ))}
    </span>
  )
}

interface TileProps {
  url: string
  label: string
  accent: string | undefined
  /**
   * It is false when canOpen is false, because the caller passes canOpen && handler.
   */
  onTap: (() => void) | false | undefined
}

function Tile({ url, label, accent, onTap }: TileProps) {
  const missing = accent ? (
    <span className={styles.missing} style={accentStyle(accent)}>
      <Icon name="image" size={28} />
    </span>
  ) : (
    <Icon name="broken_image" size={26} />
  )
  const picture = <CachedImageView src={url} variant="medium" errorView={missing} />
  return onTap ? (
    <Tappable className={styles.tile} label={label} onTap={onTap}>
      {picture}
    </Tappable>
  ) : (
    <span className={styles.tile}>{picture}</span>
  )
}
