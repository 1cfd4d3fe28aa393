import { minutesOf, productKind, type StoreProduct } from './records'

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

/** "全部", then each kind where its first product stands. */
export const buildStoreCategories = (sorted: readonly StoreProduct[]) =>
  [ALL, ...new Set(sorted.map(({ productType }) => productType))].map((key) => ({
    key,
    ...productKind(key),
    ...(key === ALL && { label: '全部' }),
  }))

/** Coins for a minute of voice on the smallest card; 0 when there is none. The bigger ones are measured by it. */
export function cheapestVoiceMinuteRate(products: readonly StoreProduct[]): number {
  const cards = products.filter((product) => product.productType === 'VOICE_CARD' && minutesOf(product) >= 1)
  const [smallest] = cards.toSorted((a, b) => minutesOf(a) - minutesOf(b))
  return smallest ? smallest.priceCoins / minutesOf(smallest) : 0
}

/** Below 1 when nothing is saved. */
export const savedCoins = (product: StoreProduct, minuteRate: number): number =>
  product.productType === 'VOICE_CARD' && minuteRate > 0
    ? Math.round(minuteRate * minutesOf(product)) - product.priceCoins
    : 0
