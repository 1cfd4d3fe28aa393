import { fieldsOf } from '@/core/fields'
import {
  type JsonObject,
  readBool,
  readInt,
  readOptionalCutInt,
  readRawText,
  readText,
  readTextList,
} from '@/core/json'
import { requireId } from '@/core/requireId'

/** A product that costs virtual coins. Also used for lines of the cart and products of the user's own shop. */
export interface MicroProduct {
  readonly id: string
  readonly sellerId: string
  readonly sellerName: string
  readonly sellerAvatarUrl: string
  readonly name: string
  /** Visible to everybody. */
  readonly description: string
  /** Only visible to buyers, after they have paid. */
  readonly deliveryContent: string
  /** The price of one piece. */
  readonly priceCoins: number
  /** Undefined if the stock is unlimited. */
  readonly stock: number | undefined
  readonly soldCount: number
  readonly imageUrl: string
  readonly categoryCode: string
  readonly status: string
  /** Whether the user is the seller. */
  readonly mine: boolean
  readonly subtitle: string
  readonly tags: readonly string[]
  /** The old price. */
  readonly originalPriceCoins: number | undefined
  readonly sellerType: string
  readonly rating: number | undefined
  readonly ratingCount: number
  /** Additional pictures. */
  readonly images: readonly string[]
  /** The quantity in the cart. */
  readonly cartQuantity: number
  readonly reviewState: string
  /** Why the product was rejected or taken down. */
  readonly reviewReason: string
}

/** The service sells this product itself, but sends no picture of it. */
const STAR_GIFT = 'micro-system-star-gift-20260724'
const STAR_GIFT_PICTURE = 'asset://assets/images/gifts/star-wish-gift-box.png'

export const productPicture = (productId: string, url: unknown): string =>
  readText(url) || (productId === STAR_GIFT ? STAR_GIFT_PICTURE : '')

const MOST_WRITTEN_TAGS = 5

/** The service sends either a list or a text with commas. */
const readTags = (value: unknown): string[] =>
  Array.isArray(value) ? readTextList(value) : readTextList(readRawText(value).split(',')).slice(0, MOST_WRITTEN_TAGS)

function readRating(value: unknown): number | undefined {
  const rating = typeof value === 'number' ? value : Number.parseFloat(readText(value))
  return Number.isFinite(rating) ? rating : undefined
}

export function readProduct(item: JsonObject): MicroProduct {
  const of = fieldsOf(item)
  const id = requireId(item.id)
  return {
    id,
    sellerId: readRawText(of('sellerId')),
    sellerName: readRawText(of('sellerName'), '澜汀店主'),
    sellerAvatarUrl: readRawText(of('sellerAvatarUrl')),
    name: readRawText(item.name),
    description: readRawText(item.description),
    deliveryContent: readRawText(of('deliveryContent')),
    priceCoins: readInt(of('priceCoins')),
    stock: readOptionalCutInt(item.stock),
    soldCount: readInt(of('soldCount')),
    imageUrl: productPicture(id, of('imageUrl')),
    categoryCode: readRawText(of('categoryCode'), 'OTHER'),
    status: readRawText(item.status, 'ACTIVE'),
    mine: readBool(item.mine, 'trimmed'),
    subtitle: readRawText(item.subtitle),
    tags: readTags(item.tags),
    originalPriceCoins: readOptionalCutInt(of('originalPriceCoins')),
    sellerType: readRawText(of('sellerType'), 'USER'),
    rating: readRating(item.rating),
    ratingCount: readInt(of('ratingCount')),
    images: readTextList(item.images),
    cartQuantity: readInt(of('cartQuantity'), 1),
    reviewState: readRawText(of('reviewState')),
    reviewReason: readRawText(of('reviewReason')),
  }
}

export const isCode = (value: string, code: string): boolean => value.toUpperCase() === code

export const isOnSale = ({ status }: MicroProduct): boolean => isCode(status, 'ACTIVE')

export const isSoldOut = ({ stock, soldCount }: MicroProduct): boolean => stock !== undefined && soldCount >= stock

/** Whether a product can be put into the cart, ticked there, and bought. */
export const isSelectable = (product: MicroProduct): boolean => isOnSale(product) && !isSoldOut(product)

/** Undefined if the stock is unlimited. */
export const remainingStock = ({ stock, soldCount }: MicroProduct): number | undefined =>
  stock === undefined ? undefined : Math.max(0, Math.min(stock, stock - soldCount))

/** The highest quantity if the stock is unlimited. */
const MOST_PIECES = 99

export const mostPieces = (product: MicroProduct): number => Math.max(1, remainingStock(product) ?? MOST_PIECES)

export function isLowStock(product: MicroProduct): boolean {
  const left = remainingStock(product)
  return left !== undefined && left >= 1 && left <= 5
}

/** Whether the seller is an agent instead of a person. */
export const isAgentShop = ({ sellerType }: MicroProduct): boolean => isCode(sellerType, 'AGENT')

export const galleryPictures = ({ imageUrl, images }: MicroProduct): string[] =>
  [imageUrl, ...images.filter((url) => url !== imageUrl)].filter(Boolean)

/** Whether the product was taken down because users reported it. */
export const isReportedOffline = ({ status }: MicroProduct): boolean => isCode(status, 'REPORTED_OFFLINE')

/** The product's state as its seller sees it. */
export function productState(product: MicroProduct): { label: string; tone: string } {
  if (isOnSale(product)) return { label: '在售', tone: 'var(--paid)' }
  if (isCode(product.status, 'PENDING_REVIEW'))
    return isCode(product.reviewState, 'MANUAL')
      ? { label: '人工复审中', tone: 'var(--error)' }
      : { label: 'AI审核中', tone: 'var(--price)' }
  if (isCode(product.status, 'REJECTED')) return { label: '审核未通过', tone: 'var(--error)' }
  if (isReportedOffline(product)) return { label: '举报下架', tone: 'var(--error)' }
  return { label: '已下架', tone: 'var(--text-dim)' }
}

/** Returns the reason why a product can't be bought, or undefined if it can. */
export const refusalOf = (product: MicroProduct): string | undefined =>
  isSelectable(product) ? undefined : isSoldOut(product) ? '商品已售罄' : '商品已下架'

export type MicroProductAction = 'addToCart' | 'buyNow' | 'giftToAgent'

/** What the user wants to do with a product. Pages pass it on until it reaches the store, which makes the purchase. */
export interface MicroProductActionRequest {
  readonly action: MicroProductAction
  readonly product: MicroProduct
  readonly quantity: number
}
