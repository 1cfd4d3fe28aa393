import { isSoldOut, minutesOf, productKind, productSummary, remainingPassText, type StoreProduct } from './records'

export const sortProducts = (products: readonly StoreProduct[]): StoreProduct[] =>
  products.toSorted((a, b) => a.sortOrder - b.sortOrder || (a.id < b.id ? -1 : 1))

export const isFeaturedCandidate = (product: StoreProduct): boolean =>
  product.productType === 'CHAT_PASS' ||
  /划算|推荐/.test(product.badge) ||
  product.id.includes('30m') ||
  (product.productType === 'VOICE_CARD' && minutesOf(product) >= 30)

export const pickFeaturedProduct = (sorted: readonly StoreProduct[]): StoreProduct | undefined =>
  sorted.find(isFeaturedCandidate) ?? sorted[0]

export const ALL = 'ALL'

/** "全部", then all kinds in the order of their first products. */
export const buildStoreCategories = (sorted: readonly StoreProduct[]) =>
  [ALL, ...new Set(sorted.map(({ productType }) => productType))].map((key) => ({
    key,
    ...productKind(key),
    ...(key === ALL && { label: '全部' }),
  }))

/**
 * The price of a minute on the smallest voice card, in coins; 0 if there is none. Bigger cards are compared with it.
 */
export function cheapestVoiceMinuteRate(products: readonly StoreProduct[]): number {
  const cards = products.filter((product) => product.productType === 'VOICE_CARD' && minutesOf(product) >= 1)
  const [smallest] = cards.toSorted((a, b) => minutesOf(a) - minutesOf(b))
  return smallest ? smallest.priceCoins / minutesOf(smallest) : 0
}

/** 0 or less if the card isn't cheaper. */
export const savedCoins = (product: StoreProduct, minuteRate: number): number =>
  product.productType === 'VOICE_CARD' && minuteRate > 0
    ? Math.round(minuteRate * minutesOf(product)) - product.priceCoins
    : 0

export interface ShelfPlace {
  readonly product: StoreProduct
  /** True for a chat pass if the user already has one that still works. */
  readonly passInUse: boolean
  readonly passExpiry: Date | undefined
  readonly now: number
  /** The price of a minute on the smallest voice card, in coins. */
  readonly minuteRate: number
}

/** The line under a product's name: how much is left today, how much it saves, or else what it contains. */
export function describeProduct({ product, passInUse, passExpiry, now, minuteRate }: ShelfPlace): string {
  const { productType, dailyLimit = 0, remainingToday = 0 } = product
  const isLimited = dailyLimit >= 1
  const saved = savedCoins(product, minuteRate)
  if (passInUse) return `${remainingPassText(passExpiry, now)} · 到期后可购买`
  if (productType === 'CHAT_PASS') return isLimited ? `适用聊天模型 · 今日剩余 ${remainingToday}` : '适用聊天模型'
  if (isLimited) return isSoldOut(product) ? '今日已售罄' : `今日剩余 ${remainingToday}/${dailyLimit}`
  return saved >= 1 ? `${minutesOf(product)} 分钟 · 省 ${saved} 铜币` : productSummary(product)
}
