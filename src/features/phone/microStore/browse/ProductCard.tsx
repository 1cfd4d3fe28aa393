import { memo, useDeferredValue } from 'react'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { useLongPress } from '@/ui/useLongPress'
import { ProductPicture } from '../pieces/ProductPicture'
import { ProductPriceTag } from '../pieces/pieces'
import { isAgentShop, isLowStock, isSoldOut, type MicroProduct, remainingStock } from '../records/product'
import { flyPicture } from './flyPicture'
import styles from './ProductCard.module.css'

interface CardActions {
  onOpen: (product: MicroProduct) => void
  /** Called after a long press on a card. */
  onPeek?: (product: MicroProduct) => void
  /** Cards in a shop don't show the seller; those in search results show only the seller's name and no badges. */
  place?: 'store' | 'shop' | 'search'
}

function Seller({ product, place }: Pick<CardActions, 'place'> & { product: MicroProduct }) {
  if (place === 'shop') return null
  return (
    <span className={styles.seller}>
      {place === 'store' && <CircularAvatar picture={product.sellerAvatarUrl} radius={10} />}
      <span>{product.sellerName}</span>
    </span>
  )
}

const ProductCard = memo(function ProductCard(props: CardActions & { product: MicroProduct }) {
  const { product, onOpen, onPeek, place = 'store' } = props
  const isGone = isSoldOut(product)
  const press = useLongPress(() => onPeek?.(product))
  return (
    <button
      type="button"
      className={styles.card}
      data-testid={`micro-product-${product.id}`}
      onClick={({ currentTarget }) => {
        flyPicture(currentTarget)
        onOpen(product)
      }}
      {...(onPeek && press)}
    >
      <span className={styles.picture}>
        <ProductPicture src={product.imageUrl} small className={styles.photo} />
        {place === 'store' && isAgentShop(product) && <em className={styles.agent}>TA 的小店</em>}
        {place !== 'search' && !isGone && isLowStock(product) && (
          <em className={styles.low}>仅剩 {remainingStock(product)}</em>
        )}
      </span>
      <strong className={styles.name}>{product.name}</strong>
      <ProductPriceTag price={product.priceCoins} listPrice={product.originalPriceCoins} />
      <span className={styles.bottom}>
        <Seller product={product} place={place} />
        <span className={styles.sold} data-gone={isGone || undefined}>
          {isGone ? (place === 'shop' ? '已售罄' : '售罄') : `已售 ${product.soldCount}`}
        </span>
      </span>
    </button>
  )
})

/** Fills whole rows of two, three or four cards, and is laid out within one frame. */
const ON_A_SHELF = 12

const ROW_HEIGHT = 276

/** The cards are grouped into shelves, so that the browser can skip a whole shelf that is out of view. */
export function ProductGrid({ products, ...actions }: CardActions & { products: readonly MicroProduct[] }) {
  // a page that arrives during scrolling is rendered between the frames
  const shown = useDeferredValue(products)
  // reserves the space of cards that aren't rendered yet: if the list's end came into view, it would load another page
  const missingRows = Math.ceil((products.length - shown.length) / 2)
  const shelves = Array.from({ length: Math.ceil(shown.length / ON_A_SHELF) }, (_, place) =>
    shown.slice(place * ON_A_SHELF, (place + 1) * ON_A_SHELF),
  )
  return (
    <div className={styles.shelves}>
      {shelves.map((shelf) => (
        <div
          key={shelf[0]?.id}
          className={styles.grid}
          style={{ containIntrinsicHeight: `auto ${Math.ceil(shelf.length / 2) * ROW_HEIGHT}px` }}
        >
          {shelf.map((product) => (
            <ProductCard key={product.id} product={product} {...actions} />
          ))}
        </div>
      ))}
      {missingRows > 0 && <div style={{ height: missingRows * ROW_HEIGHT }} />}
    </div>
  )
}
