/*
 * Shows a picture message in a frame, with a grey area while it loads and a broken-image icon if
 * that fails. The tap is handled by the surrounding row, not here.
 */
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { usePictureToShow } from '../../sentPictures'
import type { BubbleProps } from './bubble'
import styles from './ImageBubble.module.css'

/** A picture, cropped to a square. A tap shows the whole picture. */
export function ImageBubble({ message }: Pick<BubbleProps, 'message'>) {
  const { image } = message
  // Hooks can't be skipped, so this one is called even for a message without an image.
  const src = usePictureToShow(image?.imageUrl ?? '')
  const broken = (
    <span className={styles.broken}>
      <Icon name="broken_image" size={28} />
    </span>
  )
  return (
    <div className={styles.frame}>
      <CachedImageView
        src={src}
        variant="medium"
        alt={image?.caption ?? '图片'}
        placeholder={<span className={styles.broken} />}
        errorView={broken}
      />
    </div>
  )
}
