import type { CSSProperties } from 'react'
import { luminanceOf } from '@/shared/chatBubble/bubblePalette'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ProductCards.module.css'
import { ProductImage } from './ProductImage'
import { isSoldOut, minutesOf, productKind, productSummary, remainingPassText, type StoreProduct } from './records'
import { isFeaturedCandidate, savedCoins } from './shelf'

interface CardProps {
  product: StoreProduct
  buying: boolean
  /** a chat pass while the user's own still works */
  passInUse: boolean
  passExpiry: Date | undefined
  now: number
  onBuy: () => void
}

const accent = ({ accentColor }: StoreProduct) => ({ '--tone': accentColor }) as CSSProperties

/** A dark accent can't be read on the featured card's bar. */
const readableAccent = ({ accentColor }: StoreProduct) =>
  luminanceOf(Number.parseInt(accentColor.slice(1), 16)) > 0.2 ? accentColor : 'var(--accent-light)'

interface ProductCardProps extends CardProps {
  /** what a minute of voice costs on the smallest card */
  minuteRate: number
}

export function ProductCard(props: ProductCardProps) {
  const { product, buying, passInUse, onBuy } = props
  const soldOut = isSoldOut(product)
  const { text, gold, bold } = describeStatus(props)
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
      <span className={styles.status} data-gold={gold ? '' : undefined} data-bold={bold ? '' : undefined}>
        {text}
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

function describeStatus({ product, passInUse, passExpiry, now, minuteRate }: ProductCardProps) {
  const { productType, dailyLimit = 0, remainingToday = 0 } = product
  const saved = savedCoins(product, minuteRate)
  const look = { gold: passInUse || dailyLimit >= 1 || saved > 0, bold: saved >= 1 }
  const text = () => {
    if (passInUse) return `${remainingPassText(passExpiry, now)} · 到期后可购买`
    if (productType === 'CHAT_PASS') return `适用聊天模型 · 今日剩余 ${remainingToday}`
    if (dailyLimit >= 1) return isSoldOut(product) ? '今日已售罄' : `今日剩余 ${remainingToday}/${dailyLimit}`
    return saved >= 1 ? `${minutesOf(product)} 分钟 · 省 ${saved} 铜币` : productSummary(product)
  }
  return { ...look, text: text() }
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
