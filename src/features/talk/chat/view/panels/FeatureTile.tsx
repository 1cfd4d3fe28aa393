import { haptic } from '@/platform/phone'
import { assetUrl } from '@/ui/assetUrl'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './FeatureTile.module.css'

interface FeatureTileProps {
  /** Also shown if the picture can't be loaded. */
  icon: IconName
  /** The path of a picture that ships with the app. */
  picture?: string
  label: string
  caption?: string
  isDestructive?: boolean
  onTap: () => void
}

export function FeatureTile({ icon, picture, label, caption, isDestructive, onTap }: FeatureTileProps) {
  const address = picture && assetUrl(picture)
  const drawing = <Icon name={icon} size={20} />
  return (
    <button
      type="button"
      className={styles.tile}
      data-destructive={isDestructive ? '' : undefined}
      onPointerDown={() => haptic('selection')}
      onClick={() => onTap()}
    >
      <span className={styles.box}>
        {address ? <CachedImageView src={address} eager errorView={drawing} /> : drawing}
      </span>
      <span className={styles.label}>{label}</span>
      {caption && <span className={styles.caption}>{caption}</span>}
    </button>
  )
}
