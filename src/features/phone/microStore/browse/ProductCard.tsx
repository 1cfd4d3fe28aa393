import { memo } from 'react'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { ProductPicture } from '../pieces/ProductPicture'
import { ProductPriceTag } from '../pieces/pieces'
import { isAgentShop, isLowStock, isSoldOut, type MicroProduct, remainingStock } from '../records/product'
import styles from './ProductCard.module.css'

export const SellerLine = ({ sellerName, sellerAvatarUrl }: MicroProduct) => (
  <span className={styles.seller}>
    <CircularAvatar picture={sellerAvatarUrl} radius={10} />
    <span>{sellerName}</span>
  </span>
)

interface ProductCardProps {
  product: MicroProduct
  onOpen: (product: MicroProduct) => void
}

export const ProductCard = memo(function ProductCard({ product, onOpen }: ProductCardProps) {
  const isGone = isSoldOut(product)
  return (
    <button
      type="button"
      className={styles.card}
      data-testid={`micro-product-${product.id}`}
      onClick={() => onOpen(product)}
    >
      <span className={styles.picture}>
        <ProductPicture src={product.imageUrl} small />
        {isAgentShop(product) && <em className={styles.agent}>TA 的小店</em>}
        {!isGone && isLowStock(product) && <em className={styles.low}>仅剩 {remainingStock(product)}</em>}
      </span>
      <strong className={styles.name}>{product.name}</strong>
      <ProductPriceTag price={product.priceCoins} listPrice={product.originalPriceCoins} />
      <span className={styles.bottom}>
        <SellerLine {...product} />
        <span className={styles.sold} data-gone={isGone || undefined}>
          {isGone ? '售罄' : `已售 ${product.soldCount}`}
        </span>
      </span>
    </button>
  )
})

interface ProductGridProps {
  products: readonly MicroProduct[]
  onOpen: (product: MicroProduct) => void
}

export const ProductGrid = ({ products, onOpen }: ProductGridProps) => (
  <div className={styles.grid}>
    {products.map((product) => (
      <ProductCard key={product.id} product={product} onOpen={onOpen} />
    ))}
  </div>
)
