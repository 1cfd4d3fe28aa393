import { assetUrl } from '@/ui/assetUrl'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './ProductPicture.module.css'

const ASSET = 'asset://'

/** Pictures that come with the app are named by the service as "asset://…". */
export function pictureUrl(address: string): string {
  const trimmed = address.trim()
  return trimmed.startsWith(ASSET) ? (assetUrl(trimmed.slice(ASSET.length)) ?? '') : trimmed
}

const NoPicture = ({ isBroken }: { isBroken: boolean }) => (
  <span className={styles.none}>
    <Icon name={isBroken ? 'broken_image_outlined' : 'image_outlined'} size={22} />
  </span>
)

interface ProductPictureProps {
  src: string
  /** In a list the service's smaller copy will do. */
  small?: boolean
  /** The smaller copy was just looked at: it stands there until all of the picture does. */
  grows?: boolean
  fit?: 'cover' | 'contain'
  eager?: boolean
  className?: string
}

/** What is for sale; it fills its place. */
export const ProductPicture = ({ src, small, grows, fit, eager, className }: ProductPictureProps) => (
  <CachedImageView
    src={pictureUrl(src)}
    variant={small ? 'medium' : undefined}
    fit={fit}
    eager={eager}
    className={`${styles.picture} ${className ?? ''}`}
    placeholder={grows ? <ProductPicture src={src} small eager /> : <SkeletonBox height="100%" cornerRadius={0} />}
    errorView={<NoPicture isBroken={src.trim() !== ''} />}
  />
)
