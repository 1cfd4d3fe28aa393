import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './PictureBox.module.css'
import type { PictureField } from './pictureField'

interface PictureBoxProps {
  readonly field: PictureField
  /** What a tap does, for screen readers. */
  readonly label: string
  /** The whole width of its place when left out. */
  readonly width?: number
  /** Width by height. */
  readonly ratio?: number
  /** Under the icon while there is no picture. */
  readonly hint?: string
  readonly testId?: string
  /** In place of the gallery at once, such as asking where the picture comes from. */
  readonly onTap?: () => void
}

/** The picture of a form in its own shape; a tap chooses another. */
export function PictureBox(props: PictureBoxProps) {
  const { field, label, width, ratio = 1, hint, testId, onTap } = props
  const { shown, uploading } = useHolder(field.state)
  const choose = () => {
    haptic('selection')
    if (onTap) onTap()
    else void field.choose()
  }
  return (
    <button
      type="button"
      className={styles.box}
      style={{ width: width ?? '100%', aspectRatio: ratio }}
      data-testid={testId}
      aria-label={label}
      aria-busy={uploading}
      disabled={uploading}
      onClick={choose}
    >
      {shown ? (
        <CachedImageView src={shown} eager />
      ) : (
        !uploading && (
          <span className={styles.empty}>
            <Icon name="add_photo_alternate" size={26} />
            {hint}
          </span>
        )
      )}
      {uploading && (
        <span className={styles.busy}>
          <Spinner size={24} />
        </span>
      )}
    </button>
  )
}
