import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { ProductPriceLine, ProductTagChip, StarRatingRow } from '../pieces/pieces'
import { isAgentShop, isLowStock, type MicroProduct, remainingStock } from '../records/product'
import styles from './sections.module.css'

interface ProductProps {
  product: MicroProduct
}

/** Undefined if there are no ratings yet. */
const ratingOf = ({ rating, ratingCount }: MicroProduct) => (ratingCount > 0 ? rating : undefined)

export function PriceCard({ product }: ProductProps) {
  const { priceCoins, originalPriceCoins, soldCount, name, subtitle, tags } = product
  const rating = ratingOf(product)
  const isLow = isLowStock(product)
  return (
    <section className={styles.card}>
      <div className={styles.price}>
        <ProductPriceLine price={priceCoins} listPrice={originalPriceCoins} />
        <p className={styles.sales}>
          已售 {soldCount}
          {rating !== undefined && (
            <span>
              <StarRatingRow rating={rating} size={12} />
              {rating.toFixed(1)}
            </span>
          )}
        </p>
      </div>
      <h1 className={styles.name}>{name}</h1>
      {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
      {(tags.length > 0 || isLow) && (
        <p className={styles.tags}>
          {isLow && (
            <ProductTagChip
              label={`仅剩 ${remainingStock(product)} 件`}
              color="var(--error)"
              icon="local_fire_department"
            />
          )}
          {isAgentShop(product) && <ProductTagChip label="TA 的小店" color="var(--accent)" icon="auto_awesome" />}
          {[...new Set(tags)].map((tag) => (
            <ProductTagChip key={tag} label={tag} />
          ))}
        </p>
      )}
    </section>
  )
}

export function SellerCard({ product, onOpen }: ProductProps & { onOpen: () => void }) {
  const isAgent = isAgentShop(product)
  return (
    <Tappable className={`${styles.card} ${styles.shop}`} onTap={onOpen} testId="micro-product-shop">
      <span className={styles.avatar} data-agent={isAgent || undefined}>
        <CircularAvatar picture={product.sellerAvatarUrl} radius={20} />
      </span>
      <span className={styles.seller}>
        <strong>{product.sellerName}</strong>
        <small>{isAgent ? '智能体好友的小店' : '澜汀玩家小店'}</small>
      </span>
      <span className={styles.enter}>
        进店逛逛
        <Icon name="chevron_right" size={16} />
      </span>
    </Tappable>
  )
}

export function Introduction({ product }: ProductProps) {
  const left = remainingStock(product)
  return (
    <section className={styles.card}>
      <h2>商品介绍</h2>
      <p className={styles.description}>{product.description || '店主没有留下更多介绍。'}</p>
      <p className={styles.delivery}>
        <Icon name="local_shipping_outlined" size={15} />
        {left === undefined ? '现货不限量' : `剩余 ${left} 件`} · 付款后澜汀速运立即送达
      </p>
    </section>
  )
}

export function Reviews({ product }: ProductProps) {
  const rating = ratingOf(product)
  return (
    <section className={styles.card}>
      <h2>
        买家评价
        {rating !== undefined && <small>{product.ratingCount} 条</small>}
      </h2>
      {rating === undefined ? (
        <p className={styles.description}>还没有人评价。</p>
      ) : (
        <p className={styles.rating}>
          <strong>{rating.toFixed(1)}</strong>
          <StarRatingRow rating={rating} size={16} />
        </p>
      )}
    </section>
  )
}
