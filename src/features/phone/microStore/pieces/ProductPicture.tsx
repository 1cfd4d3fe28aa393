import { assetUrl } from '@/ui/assetUrl'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './ProductPicture.module.css'

const ASSET = 'asset://'

/** Resolves pictures that are part of the app: the service names them "asset://…". */
export function pictureUrl(address: string): string {
  const trimmed = address.trim()
  return trimmed.startsWith(ASSET) ? (assetUrl(trimmed.slice(ASSET.length)) ?? '') : trimmed
}

const NoPicture = ({ isBroken }: { isBroken: boolean }) => (
  <span className={styles.none}>
    <Icon name={isBroken ? 'broken_image_outlined' : 'image_outlined'} size={22} />
  </span>
)

/** Lists have no animated placeholders, because these slow down scrolling. */
function placeholderOf({ src, small, grows }: ProductPictureProps) {
  if (grows) return <ProductPicture src={src} small eager />
  return small ? undefined : <SkeletonBox height="100%" cornerRadius={0} />
}

interface ProductPictureProps {
  src: string
  /** Loads the service's smaller copy, for lists. */
  small?: boolean
  /** Shows the smaller copy, which a list has already loaded, until the full picture has arrived. */
  grows?: boolean
  eager?: boolean
  className?: string
}

/** A product's picture. It fills its container. */
export const ProductPicture = (props: ProductPictureProps) => (
  <CachedImageView
    src={pictureUrl(props.src)}
    variant={props.small ? 'medium' : undefined}
    eager={props.eager}
    className={`${styles.picture} ${props.className ?? ''}`}
    placeholder={placeholderOf(props)}
    errorView={<NoPicture isBroken={props.src.trim() !== ''} />}
  />
)
