import { fieldsOf } from '@/core/fields'
import {
  asJsonObject,
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readRawText,
  readSideList,
} from '@/core/json'
import { type MicroWalletSummary, readMicroWallet } from '@/shared/microWallet'
import { type MicroCategory, readCategory } from './category'
import { isCode, type MicroProduct, readProduct } from './product'

/** Name and introduction of the user's own shop. */
export interface ShopProfile {
  readonly shopName: string
  readonly shopIntro: string
}

/** The user's own shop. */
export interface MicroSellerProfile extends ShopProfile {
  readonly status: string
  /** What the shop has earned, in virtual coins. */
  readonly totalSalesCoins: number
  readonly productCount: number
}

/** A category with its first products. */
export interface MicroCategorySection {
  readonly category: MicroCategory
  readonly products: readonly MicroProduct[]
  readonly hasMore: boolean
}

export interface MicroStoreHome {
  readonly wallet: MicroWalletSummary
  /** Undefined if the user has no shop. */
  readonly seller: MicroSellerProfile | undefined
  /** Copper coins, which pay for opening a shop. Products cost virtual coins. */
  readonly copperBalance: number
  readonly entryFeeCopperCoins: number
  /** The first page of all products. */
  readonly products: readonly MicroProduct[]
  readonly productsHasMore: boolean
  readonly myProducts: readonly MicroProduct[]
  readonly categories: readonly MicroCategory[]
  readonly categorySections: readonly MicroCategorySection[]
  /** Number of lines in the cart, used until the cart is loaded. */
  readonly cartCount: number
}

function readSeller(item: JsonObject): MicroSellerProfile {
  const of = fieldsOf(item)
  return {
    status: readRawText(item.status, 'ACTIVE'),
    totalSalesCoins: readInt(of('totalSalesCoins')),
    productCount: readInt(of('productCount')),
    shopName: readRawText(of('shopName')),
    shopIntro: readRawText(of('shopIntro')),
  }
}

function readSection(item: JsonObject): MicroCategorySection {
  return {
    category: readCategory(asJsonObject(item.category) ?? {}),
    products: readSideList(item.products, readProduct),
    hasMore: readBool(fieldsOf(item)('hasMore'), 'trimmed'),
  }
}

export function readStoreHome(data: JsonObject): MicroStoreHome {
  const of = fieldsOf(data)
  const seller = asJsonObject(data.seller)
  return {
    wallet: readMicroWallet(data.wallet),
    seller: seller && readSeller(seller),
    copperBalance: readInt(of('copperBalance')),
    entryFeeCopperCoins: readInt(of('entryFeeCopperCoins'), 500),
    products: readObjectList(data.products, readProduct),
    productsHasMore: readBool(of('productsHasMore'), 'trimmed'),
    myProducts: readSideList(of('myProducts'), readProduct),
    categories: readObjectList(data.categories, readCategory),
    categorySections: readObjectList(of('categorySections'), readSection),
    cartCount: readInt(of('cartCount')),
  }
}

/** The categories that have products. If there are none, the store shows all products in one list. */
export const filledSections = ({ categorySections }: MicroStoreHome): MicroCategorySection[] =>
  categorySections.filter(({ products }) => products.length > 0)

/** Whether the user's shop may sell. */
export const isActiveSeller = ({ seller }: MicroStoreHome): boolean =>
  seller !== undefined && isCode(seller.status, 'ACTIVE')
