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

/** In a list the picture's own ground will do: a light that crosses each of them holds up the scrolling. */
function placeholderOf({ src, small, grows }: ProductPictureProps) {
  if (grows) return <ProductPicture src={src} small eager />
  return small ? undefined : <SkeletonBox height="100%" cornerRadius={0} />
}

interface ProductPictureProps {
  src: string
  /** In a list the service's smaller copy will do. */
  small?: boolean
  /** The smaller copy was just looked at: it stands there until all of the picture does. */
  grows?: boolean
  eager?: boolean
  className?: string
}

/** What is for sale; it fills its place. */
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
