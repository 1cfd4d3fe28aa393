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
  /** By default, the box has the width of its parent. */
  readonly width?: number
  /** Width divided by height. */
  readonly ratio?: number
  /** Shown below the icon if there is no picture. */
  readonly hint?: string
  readonly testId?: string
  /** Called instead of opening the gallery, for example to ask where the picture comes from. */
  readonly onTap?: () => void
}

/** A form's picture. Tapping it lets the user choose another one. */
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
