/*
 * Draws one material as a tappable tile, with a looping video or a still picture above its name.
 * MaterialThumbnail handles the still case and falls back to a shared placeholder, so a tile is
 * never blank for lack of an address.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { LoopingBackgroundVideo } from '@/ui/media/LoopingBackgroundVideo'
import styles from './MaterialLibraryPage.module.css'
import type { Material } from './material'

/** Shown while a picture is loading, or if it is missing. */
const placeholder = (
  <span className={styles.placeholder}>
    <Icon name="image" size={22} />
  </span>
)

/**
 * An address of only spaces counts as missing. The placeholder also stands in when loading fails.
 */
export const MaterialThumbnail = ({ imageUrl }: { imageUrl: string }) =>
  imageUrl.trim() ? (
    <CachedImageView src={imageUrl} variant="medium" placeholder={placeholder} errorView={placeholder} />
  ) : (
    placeholder
  )

export function MaterialTile({ material, onTap }: { material: Material; onTap: () => void }) {
  const { id, name, kind, imageUrl, videoUrl } = material
  // Kept apart from the check of the address: a video without one shows its cover as a still, but
  // keeps the 动态 badge.
  const isFilm = kind === 'video'
  return (
    <Tappable className={styles.tile} label={name} onTap={onTap} testId={`material-${id}`}>
      {isFilm && videoUrl.trim() ? (
        <LoopingBackgroundVideo coverUrl={imageUrl} videoUrl={videoUrl} testId={`material-visibility-${id}`} />
      ) : (
        <MaterialThumbnail imageUrl={imageUrl} />
      )}
      <span className={styles.name}>{name}</span>
      {isFilm && (
        <span className={styles.badge}>
          <Icon name="animation" size={11} />
          动态
        </span>
      )}
    </Tappable>
  )
}
