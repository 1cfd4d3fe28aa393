import { assetUrl } from '@/ui/assetUrl'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './ProductImage.module.css'
import { minutesOf, productKind, type StoreProduct } from './records'

/** The pictures of some products ship with the app. */
export function localProductArt({ productType, id, ...product }: StoreProduct): string | undefined {
  if (productType === 'CHAT_PASS') return 'assets/images/store/chat-pass-24h-gpt-image-2.webp'
  if (productType !== 'VOICE_CARD') return undefined
  const isShort = !id.includes('30m') && minutesOf({ ...product, id, productType }) < 30
  return `assets/images/store/voice-card-${isShort ? 10 : 30}m-purple-v2.png`
}

/** Fills its container. */
export function ProductImage({ product }: { product: StoreProduct }) {
  const art = localProductArt(product)
  const placeholder = (
    <span className={styles.placeholder} style={{ color: product.accentColor }}>
      <Icon name={productKind(product.productType).icon} size={42} />
    </span>
  )
  const address = product.imageUrl || (art && assetUrl(art))
  if (!address) return placeholder
  return (
    <CachedImageView
      src={address}
      alt={`${product.name}商品图`}
      className={styles.picture}
      placeholder={placeholder}
      errorView={placeholder}
    />
  )
}
