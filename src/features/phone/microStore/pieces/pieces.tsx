import type { CSSProperties } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './pieces.module.css'

interface PriceProps {
  price: number
  /** The old price, shown if it was higher. */
  listPrice: number | undefined
}

const ListPrice = ({ price, listPrice }: PriceProps) =>
  listPrice !== undefined && listPrice > price ? <s>{listPrice}</s> : null

/** The large price on a product's page. */
export const ProductPriceLine = (prices: PriceProps) => (
  <p className={styles.priceLine}>
    <Icon name="toll" size={20} />
    <strong>{prices.price}</strong>
    <ListPrice {...prices} />
  </p>
)

/** The price on a product's card. */
export const ProductPriceTag = (prices: PriceProps) => (
  <span className={styles.priceTag}>
    <strong>{prices.price}</strong>
    <small>币</small>
    <ListPrice {...prices} />
  </span>
)

interface TagChipProps {
  label: string
  /** Default: a neutral color. */
  color?: string
  icon?: IconName
}

export const ProductTagChip = ({ label, color, icon }: TagChipProps) => (
  <span className={styles.tag} style={color ? ({ '--tone': color } as CSSProperties) : undefined}>
    {icon && <Icon name={icon} size={11} />}
    {label}
  </span>
)

const starFor = (rating: number, place: number): IconName =>
  rating >= place ? 'star' : rating > place - 1 ? 'star_half' : 'star_border'

export const StarRatingRow = ({ rating, size }: { rating: number; size: number }) => (
  <span className={styles.stars} role="img" aria-label={`${rating.toFixed(1)} 星`}>
    {[1, 2, 3, 4, 5].map((place) => (
      <Icon key={place} name={starFor(rating, place)} size={size} />
    ))}
  </span>
)
