import type { CSSProperties } from 'react'
import { luminanceOf } from '@/shared/chatBubble/bubblePalette'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ProductCards.module.css'
import { ProductImage } from './ProductImage'
import { isSoldOut, productKind, productSummary, remainingPassText, type StoreProduct } from './records'
import { describeProduct, isFeaturedCandidate, type ShelfPlace, savedCoins } from './shelf'

interface CardProps extends Omit<ShelfPlace, 'minuteRate'> {
  buying: boolean
  onBuy: () => void
}

const accent = ({ accentColor }: StoreProduct) => ({ '--tone': accentColor }) as CSSProperties

/** Dark accent colors can't be read on the featured card's bar. */
const readableAccent = ({ accentColor }: StoreProduct) =>
  luminanceOf(Number.parseInt(accentColor.slice(1), 16)) > 0.2 ? accentColor : 'var(--accent-light)'

export function ProductCard(props: CardProps & ShelfPlace) {
  const { product, buying, passInUse, minuteRate, onBuy } = props
  const soldOut = isSoldOut(product)
  const isCheaper = savedCoins(product, minuteRate) > 0
  const isSpecial = passInUse || isCheaper || (product.dailyLimit ?? 0) >= 1
  const icon: IconName = passInUse ? 'schedule' : soldOut ? 'inventory_2_outlined' : 'shopping_bag_outlined'
  return (
    <button
      type="button"
      className={styles.card}
      style={accent(product)}
      data-featured={isFeaturedCandidate(product) ? '' : undefined}
      data-testid={`store-product-${product.id}`}
      disabled={buying || soldOut || passInUse}
      onClick={onBuy}
    >
      <span className={styles.picture}>
        <ProductImage product={product} />
        {product.badge && <b className={styles.badge}>{product.badge}</b>}
      </span>
      <span className={styles.kind}>{productKind(product.productType).label}</span>
      <strong className={styles.name}>{product.name}</strong>
      <span className={styles.status} data-gold={isSpecial ? '' : undefined} data-bold={isCheaper ? '' : undefined}>
        {describeProduct(props)}
      </span>
      <span className={styles.price}>
        <strong>{product.priceCoins}</strong> 铜币
        <i data-off={soldOut || passInUse || buying ? '' : undefined}>
          {buying ? <Spinner size={16} color="#fff" /> : <Icon name={icon} size={18} />}
        </i>
      </span>
    </button>
  )
}

export function FeaturedProductCard({ product, buying, passInUse, passExpiry, now, onBuy }: CardProps) {
  const soldOut = isSoldOut(product)
  const label = passInUse ? '使用中' : soldOut ? '今日已售罄' : `${product.priceCoins} 铜币`
  return (
    <section className={styles.featured} style={accent(product)}>
      <ProductImage product={product} />
      <span className={styles.pill}>
        <Icon name="auto_awesome" size={14} color="var(--gold)" />
        精选推荐
      </span>
      <div className={styles.bar}>
        <span className={styles.words} style={{ color: readableAccent(product) }}>
          <strong>{product.name}</strong>
          <span>{passInUse ? `聊天模型适用 · ${remainingPassText(passExpiry, now)}` : productSummary(product)}</span>
        </span>
        <button type="button" disabled={buying || soldOut || passInUse} onClick={onBuy}>
          {buying ? (
            <Spinner size={15} color="#fff" />
          ) : (
            <Icon name={passInUse ? 'schedule' : 'shopping_bag_outlined'} size={16} />
          )}
          {label}
        </button>
      </div>
    </section>
  )
}
